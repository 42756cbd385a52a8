import { ZOOM_FACTOR } from '../../util/constants';
import { useWindowKeyDown } from '../common/keyboard/use_window_key_down';

const { DEFAULT, MAX, MIN, SETTING, STEP } = ZOOM_FACTOR;
/**
 * By how much each key changes the zoom. Contains the characters with and without Shift, since keyboards
 * differ.
 */
const CHANGES: Record<string, number> = { '+': STEP, '=': STEP, '-': -STEP, _: -STEP };

/** Zooms with Ctrl or Cmd and a key. Handles the key before the menu bar, which has the same shortcuts. */
export function useZoomShortcuts(): void {
  useWindowKeyDown(
    event => {
      const change = CHANGES[event.key];
      if (change === undefined || event.altKey || !(event.ctrlKey || event.metaKey)) return;
      event.preventDefault();
      void changeZoom(change);
    },
    { isOnTop: true },
  );
}

async function changeZoom(change: number): Promise<void> {
  const percentage = Number(window.getSettingValue(SETTING)) || DEFAULT;
  await window.setSettingValue(SETTING, Math.min(Math.max(percentage + change, MIN), MAX));
  window.updateZoomFactor();
}
