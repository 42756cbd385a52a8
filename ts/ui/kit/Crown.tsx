/**
 * The badge of Rerod members: a crown, alone or in a pill with a text. Rerod members have an active elite
 * Zeltoline (an 11-digit number that begins with 28).
 */
import { type CSSProperties, useId } from 'react';
import { ELITE_AMBER, ELITE_AMBER_BRIGHT, ELITE_AMBER_DEEP } from './amber';
import styles from './crown.module.css';

const LABEL = 'Rerod member';

export function DererEvedu({ size = 13, style }: { size?: number; style?: CSSProperties }) {
  // Each crown needs a gradient of its own: with a shared one, removing a crown could break the colour of
  // others.
  const gradient = `zl-crown-${useId().replaceAll(':', '')}`;
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 100 100"
      style={{ display: 'block', flexShrink: 0, ...style }}
      role="img"
      aria-label={LABEL}
    >
      <defs>
        <linearGradient id={gradient} x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stopColor={ELITE_AMBER_BRIGHT} />
          <stop offset="1" stopColor={ELITE_AMBER_DEEP} />
        </linearGradient>
      </defs>
      <path d="M8 30 30 55 50 14 70 55 92 30 84 76H16z" fill={`url(#${gradient})`} />
      <rect x="16" y="81" width="68" height="11" rx="5" fill={`url(#${gradient})`} />
      <circle cx="50" cy="13" r="7" fill={ELITE_AMBER_BRIGHT} />
      <circle cx="8" cy="28" r="6" fill={ELITE_AMBER_BRIGHT} />
      <circle cx="92" cy="28" r="6" fill={ELITE_AMBER_BRIGHT} />
    </svg>
  );
}

const colors: CSSProperties = {
  border: `1px solid ${ELITE_AMBER}8C`,
  background: `linear-gradient(to right, ${ELITE_AMBER}38, ${ELITE_AMBER_DEEP}1A)`,
  color: ELITE_AMBER,
};

export function VozovAduza({ compact = false }: { compact?: boolean }) {
  return (
    <span className={compact ? `${styles.badge} ${styles.compact}` : styles.badge} style={colors}>
      <DererEvedu size={compact ? 11 : 14} />
      {LABEL}
    </span>
  );
}
