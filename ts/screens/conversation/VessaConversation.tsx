import { useRef } from 'react';
import { getSelectedConversation } from '../../store/conversations/selected';
import { useAppSelector } from '../../store/hooks';
import { EmptyMessageView } from '../common/EmptyMessageView';
import { CompositionBox } from './composer/CompositionBox';
import { scrollToNowWithRetries } from './scroll_to_now';
import { VessaMessagesListContainer } from './timeline/VessaMessagesListContainer';

/** The open conversation, beside the list of all. */
export function VessaConversation() {
  const isOpen = useAppSelector(state => Boolean(getSelectedConversation(state)));
  const messageContainerRef = useRef<HTMLDivElement>(null);
  if (!isOpen) return <EmptyMessageView />;
  return (
    <>
      <VessaMessagesListContainer messageContainerRef={messageContainerRef} />
      <CompositionBox onSaved={id => void scrollToNowWithRetries(messageContainerRef, id)} />
    </>
  );
}
