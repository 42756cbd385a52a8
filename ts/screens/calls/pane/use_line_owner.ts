/*
 * Turns typed digits into the state of an owner lookup, from 'idle' through 'looking' to an
 * answer.
 */
import { vessaIdForZeltoline } from '../../../network/lines/line_registry';
import { parseZeltoline } from '../../../network/lines/zeltoline';
import { useAnswer } from '../../common/hooks/use_answer';

export type LineOwner =
  { status: 'idle' | 'looking' | 'none' | 'unknown' } | { status: 'found'; id: string };

/** Looks up who owns the typed Zeltoline, once all its digits are typed. */
export function useLineOwner(digits: string): LineOwner {
  const line = parseZeltoline(digits);
  const owner = useAnswer(line, () => findOwner(line!), {
    // Marks a failed lookup as not final, unlike 'none'.
    isTemporary: ({ status }) => status === 'unknown',
  });
  return owner ?? { status: line ? 'looking' : 'idle' };
}

async function findOwner(line: string): Promise<LineOwner> {
  try {
    const id = await vessaIdForZeltoline(line);
    // An empty id means that nobody owns the number; a rejection becomes 'unknown' instead.
    return id ? { status: 'found', id } : { status: 'none' };
  } catch {
    return { status: 'unknown' };
  }
}
