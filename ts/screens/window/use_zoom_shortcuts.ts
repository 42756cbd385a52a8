import { ZOOM_FACTOR } from '../../util/constants';
import { useWindowKeyDown } from '../common/keyboard/use_window_key_down';

const { DEFAULT, MAX, MIN, SETTING, STEP } = ZOOM_FACTOR;
/** With and without Shift, since keyboards differ. */
const CHANGES: Record<string, number> = { '+': STEP, '=': STEP, '-': -STEP, _: -STEP };

/** Before the menu bar, whose keys would do the same. */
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
