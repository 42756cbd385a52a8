import { useEffect, useState } from 'react';
import { listen } from '../../shared/events';
import { DURATION } from '../../util/constants';
import styles from './window.module.css';

/** Screen readers have taken over a text by then. A deleted message must not stay here. */
const KEPT_MS = 3 * DURATION.SECONDS;

/** The texts of `announcement` events. Screen readers read each new one aloud. */
export function Announcer() {
  const [texts, setTexts] = useState<string[]>([]);
  useEffect(
    () =>
      listen('announcement', text => {
        // Many messages may fail at once.
        setTexts(others => (others.includes(text) ? others : [...others, text]));
        setTimeout(() => setTexts(others => others.filter(other => other !== text)), KEPT_MS);
      }),
    [],
  );
  return (
    <div className={styles.announcer} aria-live="polite">
      {texts.map(text => (
        <p key={text}>{text}</p>
      ))}
    </div>
  );
}
