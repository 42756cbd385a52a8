/*
 * Draws a submenu with one entry for each notification option of the conversation from the
 * context, and a click on an entry stores its value.
 */
import { tr } from '../../../localization/locale_tools';
import { useNotificationSetting } from '../../../store/conversations/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { MenuItem, SubMenuItem } from '../../../ui/menus/MenuItem';
import { useConvoIdFromContext } from '../../common/contexts';
import {
  useLocalisedNotificationOptions,
  useSetNotificationsFor,
  useShowNotificationFor,
} from '../notifications';

/**
 * Needs an icon for each value that the options can have. `as const` keeps `'bell'` a literal
 * type; as a plain `string` it would not pass as the name of an icon.
 */
const ICONS = {
  all: LUCIDE_ICONS_UNICODE.VOLUME_2,
  disabled: LUCIDE_ICONS_UNICODE.VOLUME_OFF,
  mentions_only: 'bell',
} as const;

/** A submenu with the notification settings. The entry of the current setting can't be chosen. */
export function NotificationForConvoMenuItem() {
  const conversationId = useConvoIdFromContext();
  const isShown = useShowNotificationFor(conversationId);
  const current = useNotificationSetting(conversationId);
  const options = useLocalisedNotificationOptions('action');
  const choose = useSetNotificationsFor(conversationId);
  // Has to stay below the hooks: React needs the same hooks on each render, and this condition can
  // change when the menu is opened for another conversation.
  if (!isShown) return null;
  return (
    <SubMenuItem label={tr('vessaNotifications')} iconType={LUCIDE_ICONS_UNICODE.VOLUME_2}>
      {options.map(({ value, token }) => (
        <MenuItem
          key={value}
          iconType={ICONS[value]}
          disabled={value === current}
          onClick={() => choose(value)}
        >
          {tr(token)}
        </MenuItem>
      ))}
    </SubMenuItem>
  );
}
