import { useEffect, useState } from 'react';
import { vessaIdForZeltoline } from '../../../network/lines/line_registry';
import { parseZeltoline } from '../../../network/lines/zeltoline';

export type LineOwner = { status: 'idle' | 'looking' | 'none' } | { status: 'found'; id: string };

/** Looked up as soon as the line is whole. */
export function useLineOwner(digits: string): LineOwner {
  const line = parseZeltoline(digits);
  const [answer, setAnswer] = useState<{ line: string; id: string | null }>();
  useEffect(() => {
    if (!line) return undefined;
    let isWanted = true;
    const show = (id: string | null) => {
      if (isWanted) setAnswer({ line, id });
    };
    setAnswer(undefined);
    vessaIdForZeltoline(line).then(show, () => show(null));
    return () => {
      isWanted = false;
    };
  }, [line]);
  if (!line) return { status: 'idle' };
  if (answer?.line !== line) return { status: 'looking' };
  return answer.id ? { status: 'found', id: answer.id } : { status: 'none' };
}
