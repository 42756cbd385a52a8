/*
 * Draws the first page: a greeting, a sample chat that repeats, and the ways to go on. Creating an
 * account and logging in are left to the callbacks, while the terms button opens its modal through
 * the onboarding store. The chat runs by itself: each change of its state starts a timer, and the
 * timer sets the next state.
 */
import { motion } from 'motion/react';
import { useEffect, useState } from 'react';
import { onboardingStore, updateTermsOfServicePrivacyModal } from '../../../store/onboarding/store';
import { waitForEmoji } from '../../../ui/fonts';
import { Localizer } from '../../../ui/text/Localizer';
import { PlainBtn, PrimaryButton } from '../kit/buttons';
import { Column } from '../kit/frame';
import styles from './welcome.module.css';

/**
 * The texts are also part of the React keys, so each must be different.
 */
const WELCOME_LINES = [
  { isOurs: false, text: 'Welcome to Zelto App 👋' },
  { isOurs: true, text: 'No email. No phone number.' },
  { isOurs: false, text: 'Just your Zeltoline, on-chain.' },
  { isOurs: true, text: 'And keys only you hold 🔐' },
];
/**
 * One round takes 8900 ms: 700 before the first line, 1400 before each of the other three, and
 * 4000 with all four in view.
 */
const FIRST_LINE_MS = 700;
const NEXT_LINE_MS = 1400;
const ALL_LINES_MS = 4000;

interface WelcomePageProps {
  onCreate: () => void;
  onLogIn: () => void;
}

export function WelcomePage({ onCreate, onLogIn }: WelcomePageProps) {
  return (
    <div className={styles.page}>
      <div aria-hidden className={styles.aurora}>
        <span />
        <span />
      </div>
      <Column className={styles.column}>
        <motion.div
          className={styles.greeting}
          initial={{ opacity: 0, scale: 0.9 }}
          animate={{ opacity: 1, scale: 1 }}
          transition={{ duration: 0.9 }}
        >
          <img src="/images/vessa/vessa_icon.png" alt="" />
          <h1 tabIndex={-1}>Zelto App</h1>
          <p>
            Military-grade privacy.
            <br />
            <span className={styles.secondLine}>Now on your computer.</span>
          </p>
        </motion.div>
        <Conversation />
        <div className={styles.controls}>
          <PrimaryButton label="Create Account" onClick={onCreate} />
          <PlainBtn label="Log In" onClick={onLogIn} />
          <button
            type="button"
            className={styles.terms}
            onClick={() =>
              onboardingStore.dispatch(updateTermsOfServicePrivacyModal({ show: true }))
            }
            data-testid="open-url"
          >
            <Localizer token="onboardingTosPrivacy" />
          </button>
        </div>
      </Column>
    </div>
  );
}

/** Shows the welcome lines one by one as chat messages, again and again. */
function Conversation() {
  // `shown` counts the visible lines and `round` the finished rounds. They share one state, so
  // both change in the same render, and `round` is part of the keys, so each round gets new
  // elements.
  const [{ shown, round }, setProgress] = useState({ shown: 0, round: 0 });
  const [hasEmoji, setHasEmoji] = useState(false);
  // `void` makes the effect return undefined; React would otherwise take the promise for a cleanup
  // function.
  useEffect(() => void waitForEmoji().then(() => setHasEmoji(true)), []);
  useEffect(() => {
    // No line appears until the wait for the emoji is over, since some lines contain them. Setting
    // `hasEmoji` runs this effect again and starts the chat.
    if (!hasEmoji) return;
    const isComplete = shown === WELCOME_LINES.length;
    // After the last line the list becomes empty and the next round begins.
    const next = isComplete ? { shown: 0, round: round + 1 } : { shown: shown + 1, round };
    const pause = isComplete ? ALL_LINES_MS : shown === 0 ? FIRST_LINE_MS : NEXT_LINE_MS;
    // Only one timer runs at a time. Its update changes the state, which runs the effect again for
    // the next line, and leaving the page clears it.
    const timer = setTimeout(() => setProgress(next), pause);
    return () => clearTimeout(timer);
  }, [shown, round, hasEmoji]);
  return (
    <div className={styles.conversation}>
      {WELCOME_LINES.slice(0, shown).map(({ isOurs, text }) => (
        <motion.p
          key={`${round} ${text}`}
          layout="position"
          data-ours={isOurs}
          initial={{ opacity: 0, y: 24 }}
          animate={{ opacity: 1, y: 0 }}
          transition={{ type: 'spring', damping: 16, stiffness: 300 }}
        >
          {text}
        </motion.p>
      ))}
    </div>
  );
}
