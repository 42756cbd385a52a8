import { getPrimaryColor, getTheme } from '../../../ui/themes/current_theme';
import { showLook } from '../../../ui/themes/switch_theme';
import { changeSetting } from '../../actions/change_setting';

/** Switches theme or colour. Restores the old ones if the new ones can't be saved. */
export function chooseLook(switchLook: () => Promise<void>): Promise<void> {
  const old = { theme: getTheme(), primaryColor: getPrimaryColor() };
  return changeSetting(async () => {
    try {
      await switchLook();
    } catch (error) {
      showLook(old);
      throw error;
    }
  });
}
