/*
 * Rates a password while it is typed and shows the result as four bars and a label. `rate` returns
 * an index into `LEVELS`, which gives both the text and the color. The result is only shown, not
 * reported to the parent.
 */
import { Footnote } from '../kit/texts';
import styles from './stages.module.css';

/**
 * The order matters, since the score is the index. The first level is for score 0 and has no bar
 * of its own.
 */
const LEVELS = [
  { label: 'At least 8 characters', color: 'var(--zl-secondary)' },
  { label: 'Weak', color: 'var(--zl-danger)' },
  { label: 'Fair', color: '#ff9f0a' },
  { label: 'Good', color: 'var(--zl-accent)' },
  { label: 'Strong', color: 'var(--zl-success)' },
];
const ADVICE = 'Use 8 or more characters with a mix of letters, numbers and symbols.';

export function Strength({ password }: { password: string }) {
  const score = rate(password);
  const { label, color } = LEVELS[score];
  return (
    <div className={styles.strength}>
      <div aria-hidden className={styles.bars}>
        {LEVELS.slice(1).map((level, index) => (
          <span
            key={level.label}
            style={{ background: index < score ? color : 'var(--zl-fill)' }}
          />
        ))}
      </div>
      <Footnote color={password ? color : undefined}>{password ? label : ADVICE}</Footnote>
    </div>
  );
}

/** Returns the strength of the password, from 0 to 4. */
function rate(password: string): number {
  if (password.length < 8) return 0;
  const has = (pattern: RegExp) => pattern.test(password);
  const merits = [
    password.length >= 12,
    has(/[0-9]/) && has(/\p{L}/u),
    has(/[^\p{L}0-9]/u) || (has(/\p{Lu}/u) && has(/\p{Ll}/u)),
  ];
  // Eight characters earn 1 point and each merit adds one. A password of 13 small letters and
  // spaces scores 3, "Good": it is long and has a symbol, as a space counts as one, but it has no
  // digit.
  return 1 + merits.filter(Boolean).length;
}
