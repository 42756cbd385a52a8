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
  /** On the rail, where it is a button by itself. */
  inActionPanel: boolean;
  handleClick?: () => void;
}

/** Whether messages find their way. */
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

function getPathState(state: InboxState): 'connecting' | 'default' | 'error' {
  if (!getIsOnline(state) || getFirstOnionPathLength(state) <= 1) return 'error';
  return getOnionPathsCount(state) > 1 ? 'default' : 'connecting';
}
