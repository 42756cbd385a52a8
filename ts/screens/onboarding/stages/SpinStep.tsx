/*
 * Shows the drawn number in a card, with a hint and an error below. It has no state: the parent
 * passes `number` and `isSpinning`, and `Odometer` turns their changes into the animation. The
 * hint depends only on whether there is a number.
 */
import { Header } from '../kit/frame';
import { ErrorText, Footnote } from '../kit/texts';
import { Odometer } from './Odometer';
import styles from './stages.module.css';

interface SpinStepProps {
  /** 11 digits */
  number?: string;
  isSpinning: boolean;
  error?: string;
}

export function SpinStep({ number, isSpinning, error }: SpinStepProps) {
  return (
    <>
      <Header
        icon="dialpad"
        title="Your Zeltoline"
        subtitle="A number of your own, recorded on-chain. Use it for messages, calls and payments."
      />
      <div className={styles.card}>
        <p className={styles.caption}>ZELTOLINE</p>
        <Odometer number={number} isSpinning={isSpinning} />
      </div>
      <Footnote>
        {number
          ? "Don't like it? Try another, it's free."
          : 'Click Get My Zeltoline to draw a number.'}
      </Footnote>
      <ErrorText error={error} />
    </>
  );
}
