/*
 * Times 100,000 lookups of one text, each with a different name, against the same number of bare
 * replacements, and reports the medians of nine runs.
 */
import { enSimpleWithArgs } from '../ts/localization/english';
import { tr } from '../ts/localization/locale_tools';
import { measureMedian } from './measure';
import type { Row } from './row';

const LOOKUPS = 100_000;
const RUNS = 9;

/** Measures `tr` with arguments, compared with a plain `replace` of the placeholder. */
export async function benchLocalization(): Promise<Row[]> {
  const names = Array.from({ length: LOOKUPS }, (_, i) => `Person ${i}`);
  const ours = () => names.map(name => tr('groupMemberLeft', { name }));
  const beside = () => names.map(name => enSimpleWithArgs.groupMemberLeft.replace('{name}', name));

  // A comparison only means something if both loops produce the same texts. This check also runs
  // each once before the timing, so first-call costs stay out.
  if (ours().join() !== beside().join()) {
    throw new Error('the two loops return different texts');
  }
  const [oursMs, besideMs] = [await measureMedian(RUNS, ours), await measureMedian(RUNS, beside)];
  return [
    {
      what: `look up ${LOOKUPS.toLocaleString('en')} texts with arguments`,
      ours: `${oursMs.toFixed(0)} ms`,
      beside: `${besideMs.toFixed(0)} ms (one replace for each text)`,
      ratio: oursMs / besideMs,
    },
  ];
}
