import { useEffect, useEffectEvent, useState } from 'react';

/**
 * Asks whenever the question changes, once it has stayed the same for so long. Null asks nothing. An answer
 * only ever shows beside its own question, however late it comes.
 */
export function useAnswer<Answer>(
  question: string | null,
  ask: () => Promise<Answer>,
  delayMs = 0,
): Answer | undefined {
  const [answered, setAnswered] = useState<{ question: string; answer: Answer }>();
  const askNow = useEffectEvent(ask);
  useEffect(() => {
    if (question === null) return;
    let isCurrent = true;
    const start = async () => {
      const answer = await askNow();
      if (isCurrent) setAnswered({ question, answer });
    };
    const timer = delayMs ? setTimeout(start, delayMs) : void start();
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      setAnswered(undefined);
    };
  }, [question, delayMs]);
  return answered?.question === question ? answered.answer : undefined;
}
