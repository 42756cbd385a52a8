/*
 * Reduces the network state in the store to one of three words and puts it on a dot as data-state.
 * The same dot is wrapped in a button or in a plain span.
 */
import { tr } from '../../../localization/locale_tools';
import { useAppSelector } from '../../../store/hooks';
import {
  getFirstOnionPathLength,
  getIsOnline,
  getOnionPathsCount,
} from '../../../store/network/onion_paths';
import type { InboxState } from '../../../store/store';
import styles from './onion_path.module.css';

interface OnionStatusLightProps {
  /** True on the rail, where the light is a button. */
  inActionPanel: boolean;
  /**
   * Used only when inActionPanel is true; the plain span ignores it.
   */
  handleClick?: () => void;
}

/** A light whose colour shows whether the onion paths are ready. */
export function OnionStatusLight({ inActionPanel, handleClick }: OnionStatusLightProps) {
  const state = useAppSelector(getPathState);
  const dot = <span className={styles.dot} data-state={state} data-testid="path-light-svg" />;
  if (!inActionPanel) {
    return (
      <span className={styles.light} data-testid="path-light-container">
        {dot}
      </span>
    );
  }
  return (
    <button
      type="button"
      className={`${styles.light} ${styles.railLight}`}
      aria-label={tr('onionRoutingPath')}
      data-testid="path-light-container"
      onClick={handleClick}
    >
      {dot}
    </button>
  );
}

/**
 * The error check comes first, so many paths don't help while offline. Online with a first path of
 * three nodes, one path gives "connecting" and two give "default".
 */
function getPathState(state: InboxState): 'connecting' | 'default' | 'error' {
  if (!getIsOnline(state) || getFirstOnionPathLength(state) <= 1) return 'error';
  return getOnionPathsCount(state) > 1 ? 'default' : 'connecting';
}
