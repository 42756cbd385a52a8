import { tr } from '../../../localization/locale_tools';
import { declineConversationWithoutConfirm } from '../../../messaging/conversations/decline_request';
import { VessaButtonColor } from '../../../shared/dialogs';
import { getConversationRequestsIds } from '../../../store/conversations/list';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import type { InboxState } from '../../../store/store';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { confirmFirst } from '../../actions/confirm';
import { runAction } from '../../actions/run_action';
import { ChatList } from '../ChatList';
import { CONVERSATION_ROW_HEIGHT, ConversationListItem } from '../ConversationListItem';
import styles from './start.module.css';

/** Lists the open message requests. */
export function OverlayMessageRequest() {
  const dispatch = useAppDispatch();
  const ids = useAppSelector(getConversationRequestsIds);
  if (ids.length === 0) {
    return (
      <div className={styles.content}>
        <p className={styles.none}>{tr('messageRequestsNonePending')}</p>
      </div>
    );
  }
  const ask = () =>
    confirmFirst({
      title: { token: 'clearAll' },
      i18nMessage: { token: 'messageRequestsClearAllExplanation' },
      okText: { token: 'clear' },
      onClickOk: () => dispatch((_, getState) => declineAll(ids, getState)),
    });
  return (
    <div className={`${styles.content} ${styles.requests}`}>
      <ChatList ids={ids} Row={ConversationListItem} rowHeight={CONVERSATION_ROW_HEIGHT} />
      <VessaButton
        text={tr('clearAll')}
        buttonColor={VessaButtonColor.Danger}
        onClick={ask}
        dataTestId="clear-all-requests"
      />
    </div>
  );
}

/**
 * Declines the requests one by one. Skips those that were accepted in the meantime, say, on another device.
 */
async function declineAll(ids: string[], getState: () => InboxState): Promise<void> {
  for (const conversationId of ids) {
    if (!getConversationRequestsIds(getState()).includes(conversationId)) continue;
    await runAction(() => declineConversationWithoutConfirm({ conversationId, alsoBlock: false }));
  }
}
