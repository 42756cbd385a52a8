import { getPrimaryColor, getTheme } from '../../../ui/themes/current_theme';
import { showLook } from '../../../ui/themes/switch_theme';
import { runAction } from '../../actions/run_action';

/** Switches theme or colour. Restores the old theme and colour if the change can't be saved. */
export function chooseLook(switchLook: () => Promise<void>): Promise<boolean> {
  const old = { theme: getTheme(), primaryColor: getPrimaryColor() };
  return runAction(async () => {
    try {
      await switchLook();
    } catch (error) {
      showLook(old);
      throw error;
    }
  });
}
