/*
 * Checks that the user has saved the private key by asking for two of its words, with three
 * options each. The questions are drawn once; `choose` judges a click, and after a right answer
 * the effect waits briefly, then shows the next question or calls `onPassed`. A wrong answer can
 * be corrected as often as needed.
 */
import { motion } from 'motion/react';
import { useEffect, useRef, useState } from 'react';
import { Group } from '../kit/fields';
import { Header } from '../kit/frame';
import { Icon } from '../kit/Icon';
import { Footnote } from '../kit/texts';
import styles from './stages.module.css';

const QUESTIONS = 2;
const CONFIRMED_MS = 450;
/**
 * The swings get smaller and end at 0, so the list comes to rest where it was.
 */
const SHAKE = [0, 10, -8, 6, -4, 2, 0].map(x => ({ transform: `translateX(${x}px)` }));

interface Question {
  /**
   * Counts from 0, while the title shows it plus one.
   */
  position: number;
  options: string[];
}

export function QuizStep({ words, onPassed }: { words: string[]; onPassed: () => void }) {
  // Drawn only on mount, so a new render doesn't change the question. `choose` compares with the
  // current `words`, which must therefore stay the same while the step is open.
  const [questions] = useState(() => drawQuestions(words));
  const [index, setIndex] = useState(0);
  const [wrong, setWrong] = useState<string>();
  const [isRight, setIsRight] = useState(false);
  const list = useRef<HTMLDivElement>(null);
  const { position, options } = questions[index];

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a right answer starts the pause
  useEffect(() => {
    // Going back to false lets the next right answer start the pause again. After the last
    // question it stays true, so further clicks do nothing.
    if (!isRight) return;
    const timer = setTimeout(() => {
      if (index + 1 === QUESTIONS) return onPassed();
      setIsRight(false);
      setIndex(index + 1);
    }, CONFIRMED_MS);
    return () => clearTimeout(timer);
  }, [isRight]);

  const choose = (word: string) => {
    // Without this, a wrong click during the pause would reset `isRight`, and the cleanup would
    // cancel the move to the next question.
    if (isRight) return;
    const isAsked = word === words[position];
    setIsRight(isAsked);
    setWrong(isAsked ? undefined : word);
    if (!isAsked) list.current?.animate(SHAKE, 250);
  };
  return (
    <>
      <Header
        icon="checklist"
        title={`Select Word #${position + 1}`}
        subtitle="Confirm you've saved your private key."
      />
      <p className={styles.caption}>
        {index + 1} of {QUESTIONS}
      </p>
      <div ref={list} className={styles.options}>
        <Group>
          {options.map(word => (
            <button
              key={word}
              type="button"
              className={styles.option}
              data-wrong={word === wrong}
              onClick={() => choose(word)}
            >
              {word}
              {isRight && word === words[position] && (
                <motion.span initial={{ scale: 0 }} animate={{ scale: 1 }}>
                  <Icon name="check" color="var(--zl-success)" />
                </motion.span>
              )}
            </button>
          ))}
        </Group>
      </div>
      <div role="status" style={{ width: '100%' }}>
        <Footnote color={wrong && 'var(--zl-danger)'}>
          {wrong
            ? `That's not word #${position + 1}. Check your private key and try again.`
            : 'This makes sure you can restore your account later.'}
        </Footnote>
      </div>
    </>
  );
}

function drawQuestions(words: string[]): Question[] {
  // Shuffles positions, not words, so the two questions never ask for the same position.
  return shuffle([...words.keys()])
    .slice(0, QUESTIONS)
    .map(position => {
      const asked = words[position];
      // The last of the 13 words always repeats one of the other words, so remove duplicates.
      const others = [...new Set(words)].filter(word => word !== asked);
      // The inner shuffle picks two wrong words, and the outer one keeps the right word from
      // always coming first. Three options need at least three different words.
      return { position, options: shuffle([asked, ...shuffle(others).slice(0, 2)]) };
    });
}

function shuffle<Item>(items: Item[]): Item[] {
  const shuffled = [...items];
  for (let last = shuffled.length - 1; last > 0; last--) {
    // The range includes `last` itself, so an item may stay in place; this keeps every order
    // equally likely.
    const other = Math.floor(Math.random() * (last + 1));
    [shuffled[last], shuffled[other]] = [shuffled[other], shuffled[last]];
  }
  return shuffled;
}
