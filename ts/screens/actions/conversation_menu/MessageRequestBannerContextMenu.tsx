/*
 * Draws a context menu with the single entry `hide`, which writes a setting through `window` and
 * keeps no state of its own.
 */
import { SettingsKey } from '../../../data/settings_key';
import { Menu, VessaContextMenuContainer } from '../../../ui/menus/Menu';
import { ActionMenuItem } from '../ActionMenuItem';

/** Hides the banner until the next message request arrives. */
export function MessageRequestBannerContextMenu({ triggerId }: { triggerId: string }) {
  return (
    <VessaContextMenuContainer>
      <Menu id={triggerId}>
        <ActionMenuItem
          label="hide"
          action={() => window.setSettingValue(SettingsKey.hideMessageRequests, true)}
        />
      </Menu>
    </VessaContextMenuContainer>
  );
}
