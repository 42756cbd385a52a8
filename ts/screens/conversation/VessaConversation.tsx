import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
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

/** The open conversation. `call` is the view of the current call with it, if there is one. */
export function VessaConversation({ call }: { call?: ReactNode }) {
  const isOpen = useAppSelector(state => Boolean(getSelectedConversation(state)));
  const isLoading = useAppSelector(
    state => getSelectedConversation(state)?.isInitialFetchingInProgress,
  );
  const isRightPanelShowing = useAppSelector(state => state.conversations.showRightPanel);
  const conversationKey = useSelectedConversationKey();
  const loadingKey = useRef<string>(undefined);
  // Runs after the effects of `Content`, which still read the former value.
  useEffect(() => {
    loadingKey.current = isLoading ? conversationKey : undefined;
  });
  useTypingAhead();
  if (!isOpen) return <EmptyMessageView />;
  return (
    <>
      <ConversationHeaderWithDetails />
      <GroupMarkedAsExpired />
      <OutdatedLegacyGroupBanner />
      {isLoading ? (
        <div className={styles.loading}>
          <VessaSpinner $loading />
        </div>
      ) : (
        <Content call={call} loadingKey={loadingKey} />
      )}
      <RightPanel open={isRightPanelShowing} />
    </>
  );
}

interface ContentProps {
  call: ReactNode;
  /** The chat that showed a spinner until now. */
  loadingKey: RefObject<string | undefined>;
}

function Content({ call, loadingKey }: ContentProps) {
  const messageContainerRef = useRef<HTMLDivElement>(null);
  const conversationKey = useSelectedConversationKey();
  useMentionMembers();
  const { isDraggingFile, ...dropping } = useFileDrop();
  return (
    <div className={styles.content} {...dropping}>
      <SplitViewContainer
        top={call}
        disableTop={!call}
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
        loadingKey={loadingKey}
        onSaved={id => void scrollToNowWithRetries(messageContainerRef, id)}
      />
    </div>
  );
}
