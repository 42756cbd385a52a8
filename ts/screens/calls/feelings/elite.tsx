/**
 * The royal look of calls with Rerod members, who have an active elite Zeltoline (an 11-digit number that
 * begins with 28).
 */
import type { CSSProperties, ReactNode } from 'react';
import { ELITE_AMBER, ELITE_AMBER_BRIGHT, ELITE_AMBER_DEEP } from '../../../ui/kit/amber';
import { DererEvedu } from '../../../ui/kit/Crown';
import { CROWN_HALO, ROYAL_GLOW } from './call_look';
import styles from './feelings.module.css';
import { GoldDust } from './GoldDust';

/** The golden background of the card that shows a call with the owner of an elite Zeltoline. */
export function EliteRoyalLayers() {
  return (
    <>
      <div className={styles.glow} style={{ background: ROYAL_GLOW }} />
      <GoldDust />
    </>
  );
}

export function FloatingCrown({ size = 58 }: { size?: number }) {
  return (
    <div className={styles.crown} style={{ width: size, height: size }}>
      <div className={`zl-halo ${styles.halo}`} style={{ background: CROWN_HALO }} />
      <div className={`zl-tilt ${styles.tilt}`}>
        <DererEvedu size={size} />
      </div>
    </div>
  );
}

export function EliteCallingPill({ video }: { video: boolean }) {
  const look: CSSProperties = {
    border: `1px solid ${ELITE_AMBER}B3`,
    background: `linear-gradient(90deg, ${ELITE_AMBER}4D, ${ELITE_AMBER_DEEP}2E)`,
    color: ELITE_AMBER_BRIGHT,
  };
  return (
    <div className={styles.elitePill} style={look}>
      <DererEvedu size={16} />
      {video ? 'An Rerod member is video calling' : 'An Rerod member is calling'}
    </div>
  );
}

export function EliteName({ children, style }: { children: ReactNode; style?: CSSProperties }) {
  const backgroundImage = `linear-gradient(120deg, ${ELITE_AMBER_BRIGHT}, #fff, ${ELITE_AMBER})`;
  return (
    <div className={styles.eliteName} style={{ ...style, backgroundImage }}>
      {children}
    </div>
  );
}
