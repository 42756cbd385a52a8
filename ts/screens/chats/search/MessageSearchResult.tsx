/*
 * Draws a message found by the search, with the chat's name, a time and an excerpt. The excerpt
 * may arrive later than the row, which shows a loading text until then. Mouse and keyboard share
 * one `open`, which differs only in whether the message takes the focus.
 */
import { tr } from '../../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../../messaging/communities/blinded_ids';
import {
  useConversationUsernameWithFallback,
  useIsPrivate,
  useIsPublic,
} from '../../../store/conversations/hooks';
import { openConversationToSpecificMessage } from '../../../store/conversations/open_conversation';
import { useSelectedConversationKey } from '../../../store/conversations/selected';
import type { MessageResultProps } from '../../../store/search/slice';
import { createButtonOnKeyDownForClickEventHandler, isKeyClick } from '../../../ui/keyboard/keys';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { ContactName } from '../../common/ContactName';
import { MessageBodyHighlight } from '../../common/message_text/MessageBodyHighlight';
import { Timestamp } from '../../common/Timestamp';
import styles from './search.module.css';

/** A message that the search has found. A click opens the chat at this message. */
export function MessageSearchResult({ message }: { message: MessageResultProps }) {
  // A `snippet` of null means that the excerpt is not loaded yet. An empty string counts as loaded
  // and goes to the highlighter.
  const { id, conversationId, source, snippet } = message;
  // The author is left out in a private chat, and also if the message has no `source`.
  const isPrivate = useIsPrivate(conversationId);
  const isPublic = useIsPublic(conversationId);
  const isChatOpen = useSelectedConversationKey() === conversationId;
  // The focus moves to the message only after use of the keyboard. `onClick` has to check this
  // too, because a click event can also come from a key.
  const open = (isByKey: boolean) =>
    void openConversationToSpecificMessage({
      conversationKey: conversationId,
      messageIdToNavigateTo: id,
      shouldHighlightMessage: true,
      shouldFocusMessage: isByKey,
    });
  // The time uses `||`, so a 0 is skipped like a missing value: with `serverTimestamp` 0 and
  // `sent_at` 1700, the row shows 1700.
  return (
    // biome-ignore lint/a11y/useSemanticElements: on a native button, Space would be typed into the composer
    <div
      role="button"
      tabIndex={0}
      aria-current={isChatOpen}
      className={styles.row}
      onClick={event => open(isKeyClick(event))}
      onKeyDown={createButtonOnKeyDownForClickEventHandler(() => open(true))}
    >
      <Avatar pubkey={conversationId} size={AvatarSize.S} />
      <div className={styles.texts}>
        <div className={styles.title}>
          <ContactName
            pubkey={conversationId}
            contactNameContext="message-search-result-conversation"
          />
          <Timestamp
            timestamp={message.serverTimestamp || message.sent_at || message.received_at}
            isConversationSearchResult
          />
        </div>
        <div className={styles.excerpt} dir="auto" data-loading={snippet === null}>
          {!isPrivate && source && <Author id={source} />}
          {snippet === null ? (
            tr('loading')
          ) : (
            <MessageBodyHighlight text={snippet} isPublic={isPublic} />
          )}
        </div>
      </div>
    </div>
  );
}

/**
 * Being a component of its own lets the name hook run only for rows that show an author, as a hook
 * may not be called conditionally.
 */
function Author({ id }: { id: string }) {
  const name = useConversationUsernameWithFallback(true, id);
  return <b>{isUsAnyTolvanFromCache(id) ? tr('you') : name}: </b>;
}
