import { useIsDetailMessageView } from '../../../common/contexts';
import { MessageAuthorText } from './MessageAuthorText';
import { MessageContent } from './MessageContent';

/** What a person has written, under his name where several people write. */
export function MessageContentWithStatuses({ messageId }: { messageId: string }) {
  const isDetailView = useIsDetailMessageView();
  return (
    <>
      {!isDetailView && <MessageAuthorText messageId={messageId} />}
      <MessageContent messageId={messageId} />
    </>
  );
}
