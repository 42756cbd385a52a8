/*
 * Draws an 11-character number that rolls at random while `isSpinning` is true and then settles on
 * `number`. The hook `useRollingDigits` makes the string to show, and the component draws one span
 * per character. The spans are hidden from screen readers, which get the finished number from a
 * separate status text.
 */
import { useEffect, useState } from 'react';
import { prettyZeltoline } from '../../../network/lines/zeltoline';
import styles from './odometer.module.css';

const DIGITS = 11;
const PREFIX = '09';
const EMPTY = `${PREFIX}${'•'.repeat(DIGITS - PREFIX.length)}`;
const ROLL_MS = 80;
const SETTLE_MS = 70;

interface OdometerProps {
  /** 11 digits */
  number?: string;
  isSpinning: boolean;
}

/** Shows random digits while a number is being reserved, then the number, digit by digit from the left. */
export function Odometer({ number, isSpinning }: OdometerProps) {
  const shown = useRollingDigits(number, isSpinning);
  return (
    <div className={styles.odometer}>
      <p className={styles.spoken} role="status">
        {!isSpinning && number && prettyZeltoline(number)}
      </p>
      {[...shown].map((character, index) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: a new key animates each new digit
          key={`${index} ${character}`}
          aria-hidden
          data-empty={character === '•'}
        >
          {character}
        </span>
      ))}
    </div>
  );
}

function useRollingDigits(number: string | undefined, isSpinning: boolean): string {
  const [shown, setShown] = useState(number ?? EMPTY);
  const [hasSpun, setHasSpun] = useState(false);
  // Stays true once set. A number that is there from the start, without a spin, is therefore shown
  // at once and not settled digit by digit.
  if (isSpinning && !hasSpun) setHasSpun(true);
  useEffect(() => {
    if (isSpinning) {
      const roll = () => setShown(PREFIX + drawDigits(DIGITS - PREFIX.length));
      const timer = setInterval(roll, ROLL_MS);
      return () => clearInterval(timer);
    }
    if (!number || !hasSpun) return;
    // The first tick fixes only the prefix and draws 9 random digits. Each later tick fixes one
    // more, and the tenth, after about 700 ms, shows all 11 and stops the timer.
    let settled = PREFIX.length;
    const settle = () => {
      setShown(number.slice(0, settled) + drawDigits(DIGITS - settled));
      if (settled === DIGITS) clearInterval(timer);
      settled++;
    };
    const timer = setInterval(settle, SETTLE_MS);
    return () => clearInterval(timer);
  }, [number, isSpinning, hasSpun]);
  return shown;
}

function drawDigits(count: number): string {
  return Array.from({ length: count }, () => Math.floor(Math.random() * 10)).join('');
}
