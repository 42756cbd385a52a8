/** Measures switching the theme on a page of 300 icons, until it is painted. */
import startDisplay from '../tests/display';
import { openGallery } from '../ts/ui/testing/open_gallery';
import type { Row } from './row';

const ROUNDS = 60;

export async function benchLook(): Promise<Row[]> {
  const stopDisplay = await startDisplay();
  const gallery = await openGallery();
  try {
    await gallery.show({ section: 'icons' });
    const [ours, bare] = await gallery.page.evaluate(measureSwitches, ROUNDS);
    return [
      {
        what: 'theme switch until painted',
        ours: `${ours.toFixed(1)} ms`,
        beside: `${bare.toFixed(1)} ms (bare rewrite of the same variables)`,
        ratio: ours / bare,
        aim: 1.3,
      },
    ];
  } finally {
    await gallery.close();
    stopDisplay();
  }
}

/**
 * Runs in the page. Alternates between changing the theme with our function and only replacing the same CSS
 * variables. Returns the median time of each in milliseconds.
 */
async function measureSwitches(rounds: number): Promise<number[]> {
  const themes = ['classic-dark', 'classic-light'];
  const element = document.getElementById('vessa-theme-variables')!;
  const rules: string[] = [];
  const times: number[][] = [[], []];
  for (let round = 0; round < rounds; round++) {
    const index = round % themes.length;
    const theme = themes[index];
    const switching = await measure(() => void window.gallery.switchThemeTo({ theme }));
    rules[index] = element.textContent;
    const other = rules[1 - index];
    if (!other) continue;
    times[0].push(switching);
    times[1].push(await measure(() => element.replaceChildren(other)));
    // The window now shows the theme to which the next round switches. Change back first, so that the next
    // round has something to measure.
    await measure(() => element.replaceChildren(rules[index]));
  }
  return times.map(list => list.sort((a, b) => a - b)[Math.floor(list.length / 2)]);

  /** Makes the change at the start of a frame. Resolves to the milliseconds until it is painted. */
  function measure(change: () => void): Promise<number> {
    return new Promise(resolve => {
      requestAnimationFrame(() => {
        const start = performance.now();
        change();
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => resolve(performance.now() - start);
        port2.postMessage(undefined);
      });
    });
  }
}
