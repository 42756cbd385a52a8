import { useEffect, useEffectEvent, useState } from 'react';
import { DURATION } from '../../../util/constants';

const FIRST_PAUSE = 3 * DURATION.SECONDS;
const LONGEST_PAUSE = 30 * DURATION.SECONDS;

interface Options<Answer> {
  /** An answer that fits this stays only until the same question gets another one. */
  isTemporary: (answer: Answer) => boolean;
  delayMs?: number;
}

/**
 * Asks whenever the question changes, once it has stayed the same for so long. Null asks nothing. An answer
 * only ever shows beside its own question, however late it comes.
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
