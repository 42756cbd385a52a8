import type { RefObject } from 'react';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { tr } from '../../localization/locale_tools';
import { getUnreadConversationRequests } from '../../store/conversations/list';
import { useAppDispatch, useAppSelector } from '../../store/hooks';
import { sectionActions } from '../../store/section/slice';
import { LUCIDE_ICONS_UNICODE } from '../../ui/icons/font_icons';
import { LucideIcon } from '../../ui/icons/LucideIcon';
import { useStill } from '../../ui/layout/use_still';
import { showContextMenu } from '../../ui/menus/context_menus';
import { Menu, VessaContextMenuContainer } from '../../ui/menus/Menu';
import { ActionMenuItem } from '../actions/ActionMenuItem';
import { runAction } from '../actions/run_action';
import { useSetting } from '../common/hooks/use_setting';
import styles from './chats.module.css';

const MENU_ID = 'msg-req-banner';

/**
 * Shows the number of unread message requests. If the user hides the banner, it returns with the next
 * request. It appears and disappears only while the user isn't choosing a chat, because that moves the list.
 */
export function MessageRequestsBanner({ pane }: { pane: RefObject<HTMLElement | null> }) {
  const dispatch = useAppDispatch();
  const requests = useAppSelector(getUnreadConversationRequests).length;
  const isHidden = useSetting(SettingsKey.hideMessageRequests);
  const count = useStill(isHidden ? 0 : requests, pane);
  if (count === 0) return null;
  return (
    <>
      <button
        type="button"
        className={styles.requests}
        data-testid="message-request-banner"
        onClick={() =>
          dispatch(sectionActions.setLeftOverlayMode({ type: 'message-requests', params: null }))
        }
        onContextMenu={event => {
          event.preventDefault();
          showContextMenu({ id: MENU_ID, event });
        }}
      >
        <span className={styles.requestsIcon}>
          <LucideIcon unicode={LUCIDE_ICONS_UNICODE.MESSAGE_SQUARE_WARNING} iconSize="medium" />
        </span>
        <b>{tr('vessaMessageRequests')}</b>
        <span className={styles.requestsCount}>{count}</span>
      </button>
      <MessageRequestBannerContextMenu />
    </>
  );
}

/** The menu for hiding the banner. It is shown again when the next message request arrives. */
function MessageRequestBannerContextMenu() {
  return (
    <VessaContextMenuContainer>
      <Menu id={MENU_ID}>
        <ActionMenuItem
          label="hide"
          action={() => runAction(() => Storage.put(SettingsKey.hideMessageRequests, true))}
        />
      </Menu>
    </VessaContextMenuContainer>
  );
}
