import { useEffect, useEffectEvent, useState } from 'react';
import { DURATION } from '../../../util/constants';

const FIRST_PAUSE = 3 * DURATION.SECONDS;
const LONGEST_PAUSE = 30 * DURATION.SECONDS;

interface Options<Answer> {
  /** Returns true for an answer that may change, such as an error. Then `ask` is called again later. */
  isTemporary: (answer: Answer) => boolean;
  delayMs?: number;
}

/**
 * Returns the answer to `question`, or undefined until there is one. For example, the question is a typed
 * Zeltoline, and the answer its owner. Calls `ask` when the question has stayed the same for `delayMs`.
 */
export function useAnswer<Answer>(
  question: string | null,
  ask: () => Promise<Answer>,
  { isTemporary, delayMs = 0 }: Options<Answer>,
): Answer | undefined {
  const [answered, setAnswered] = useState<{ question: string; answer: Answer }>();
  const askNow = useEffectEvent(ask);
  const isWorthAskingAgain = useEffectEvent(isTemporary);
  useEffect(() => {
    if (question === null) return;
    let isCurrent = true;
    let timer: ReturnType<typeof setTimeout>;
    const start = async (pause: number) => {
      const answer = await askNow();
      if (!isCurrent) return;
      setAnswered({ question, answer });
      if (isWorthAskingAgain(answer)) {
        timer = setTimeout(start, pause, Math.min(2 * pause, LONGEST_PAUSE));
      }
    };
    timer = setTimeout(start, delayMs, FIRST_PAUSE);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      setAnswered(undefined);
    };
  }, [question, delayMs]);
  return answered?.question === question ? answered.answer : undefined;
}
