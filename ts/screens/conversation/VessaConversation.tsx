/*
 * Chooses what fills the conversation area: a placeholder if nothing is selected, a spinner during
 * the initial fetch, otherwise the messages and the composer. The header, the banners and the
 * right panel don't depend on the fetch. Once it is done, the content part holds the reference to
 * the scrolling container. The message list and the composer both use it: the list asks to scroll
 * to the newest message, and the composer does so after a message has been saved.
 */
import { type ReactNode, useRef } from 'react';
import {
  getSelectedConversation,
  useSelectedConversationKey,
} from '../../store/conversations/selected';
import { useAppSelector } from '../../store/hooks';
import { SplitViewContainer } from '../../ui/layout/SplitViewContainer';
import { VessaSpinner } from '../../ui/loading/VessaSpinner';
import { EmptyMessageView } from '../common/EmptyMessageView';
import { GroupMarkedAsExpired, OutdatedLegacyGroupBanner } from './banners';
import { CompositionBox } from './composer/CompositionBox';
import { useTypingAhead } from './composer/text_area/use_typing_ahead';
import styles from './conversation.module.css';
import { useFileDrop, VessaFileDropzone } from './file_drop';
import { ConversationHeaderWithDetails } from './header/ConversationHeaderWithDetails';
import { RightPanel } from './panel/RightPanel';
import { ConversationMessageRequestButtons } from './requests/ConversationMessageRequestButtons';
import { InvitedToGroup } from './requests/InvitedToGroup';
import { NoMessageInConversation } from './requests/NoMessageInConversation';
import { scrollToNow, scrollToNowWithRetries } from './scroll_to_now';
import { VessaMessagesListContainer } from './timeline/VessaMessagesListContainer';
import { useMentionMembers } from './use_mention_members';

/** The open conversation. During a call with it, `call` is the view of that call. */
export function VessaConversation({ call }: { call?: ReactNode }) {
  // Selecting a boolean instead of the conversation means that changes within the conversation
  // don't render this component again.
  const isOpen = useAppSelector(state => Boolean(getSelectedConversation(state)));
  const isLoading = useAppSelector(
    state => getSelectedConversation(state)?.isInitialFetchingInProgress,
  );
  const isRightPanelShowing = useAppSelector(state => state.conversations.showRightPanel);
  // Must stay above the early return, because React needs the same hooks in the same order on each
  // render.
  useTypingAhead();
  if (!isOpen) return <EmptyMessageView />;
  return (
    <>
      <div className={styles.chat} data-has-panel={isRightPanelShowing}>
        <ConversationHeaderWithDetails />
        <GroupMarkedAsExpired />
        <OutdatedLegacyGroupBanner />
        {isLoading ? (
          <div className={styles.loading}>
            <VessaSpinner $loading />
          </div>
        ) : (
          <Content call={call} />
        )}
      </div>
      <RightPanel open={isRightPanelShowing} />
    </>
  );
}

/**
 * Mounted only while the conversation isn't loading, so files can't be dropped here during the
 * initial fetch. Without a call, the upper half of the split view is disabled.
 */
function Content({ call }: { call: ReactNode }) {
  const messageContainerRef = useRef<HTMLDivElement>(null);
  // Serves as the composer's `key`. `CompositionBox` keeps the conversation key of its first
  // render, so without a new instance for each chat it would go on using the previous chat's
  // draft.
  const conversationKey = useSelectedConversationKey();
  useMentionMembers();
  // `isDraggingFile` is taken out because the rest is spread onto the `div` as its props.
  const { isDraggingFile, ...dropping } = useFileDrop();
  return (
    <div className={styles.content} {...dropping}>
      <SplitViewContainer
        top={call}
        disableTop={!call}
        edgeLabel="Height of the call"
        bottom={
          <div className={styles.messages}>
            <NoMessageInConversation />
            <InvitedToGroup />
            <VessaMessagesListContainer
              messageContainerRef={messageContainerRef}
              scrollToNow={() => void scrollToNow(messageContainerRef)}
            />
            {isDraggingFile && <VessaFileDropzone />}
          </div>
        }
      />
      <ConversationMessageRequestButtons />
      <CompositionBox
        key={conversationKey}
        onSaved={id => void scrollToNowWithRetries(messageContainerRef, id)}
      />
    </div>
  );
}
