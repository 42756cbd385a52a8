/*
 * Shows the result of a finished sign-up and waits for the user to go on. The page holds no state
 * except whether the number was copied; the busy state and the error of the last step come from
 * its parent. The confetti lies outside the scroller, so it doesn't move with the content.
 */
import { prettyZeltoline } from '../../../network/lines/zeltoline';
import { PrimaryButton } from '../kit/buttons';
import { Confetti, DrawnCheck } from '../kit/celebration';
import { Group } from '../kit/fields';
import { Column } from '../kit/frame';
import { Icon } from '../kit/Icon';
import { ErrorText, Footnote } from '../kit/texts';
import { useCopied } from '../kit/use_copied';
import styles from './done.module.css';

/**
 * The texts are also the React keys, so each must be different. The list is fixed and doesn't
 * check any state, so the page may be shown only after all these steps.
 */
const ACHIEVED = [
  'Username reserved',
  'Zeltoline assigned',
  'Private key saved',
  'Password created',
];

interface DonePageProps {
  /** 11 digits */
  number: string;
  username: string;
  /**
   * Shows the spinner in the button and drops its clicks, so `onDone` can't run twice at once.
   */
  isBusy: boolean;
  error?: string;
  onDone: () => void;
}

export function DonePage({ number, username, isBusy, error, onDone }: DonePageProps) {
  // Without a duration, "Copied" stays until the page unmounts. The clipboard gets the plain
  // digits of `number`, not the form that `prettyZeltoline` displays.
  const { isCopied, copy } = useCopied();
  return (
    <div className={styles.page}>
      <div className={styles.scroller}>
        <Column className={styles.content}>
          <DrawnCheck size={88} />
          <h1 tabIndex={-1}>You're All Set</h1>
          <p className={styles.welcome}>Welcome to Zelto App, @{username}.</p>
          <div className={styles.line}>
            <p>ZELTOLINE</p>
            <strong>{prettyZeltoline(number)}</strong>
            <div>
              @{username}
              <button type="button" onClick={() => copy(number)}>
                {isCopied && <Icon name="check" size={14} />}
                {isCopied ? 'Copied' : 'Copy'}
              </button>
            </div>
          </div>
          <Group>
            {ACHIEVED.map((text, index) => (
              <p
                key={text}
                className={styles.achieved}
                style={{ animationDelay: `${0.5 + 0.14 * index}s` }}
              >
                <Icon name="check" color="var(--zl-success)" />
                {text}
              </p>
            ))}
          </Group>
          <Footnote>
            Log in on any device with your Zeltoline and password. A new device will also ask for
            your private key.
          </Footnote>
          <ErrorText error={error} />
        </Column>
      </div>
      <Column className={styles.controls}>
        <PrimaryButton label="Get Started" isBusy={isBusy} onClick={onDone} />
      </Column>
      <Confetti />
    </div>
  );
}
