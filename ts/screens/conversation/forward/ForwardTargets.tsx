/*
 * Lists the chats that can receive the message and narrows them by the search text. findTargets
 * reads the store once, when the list mounts, and each render filters that fixed array. A press
 * only hands the id and the name to onChosen. The list can be outdated by then, so forwardMessage
 * checks again whether we can write to the chat.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { getShownName } from '../../../store/conversations/hooks';
import { getSortedConversations } from '../../../store/conversations/list';
import { canWriteTo, takesFiles } from '../../../store/conversations/selected';
import { useMessageAttachments } from '../../../store/messages/hooks';
import { getState } from '../../../store/page_store';
import type { InboxState } from '../../../store/store';
import { SpaceButton } from '../../../ui/buttons/SpaceButton';
import { VirtualRows } from '../../../ui/layout/VirtualRows';
import { toSearchableString } from '../../../util/searchable_string';
import { Avatar } from '../../common/avatar/Avatar';
import { ContactName } from '../../common/ContactName';
import { NoResultsForSearch } from '../../common/search/nobody';
import styles from './forward.module.css';

/**
 * The name is what the search compares and what the success toast shows. The row itself draws
 * ContactName from the id.
 */
interface Target {
  id: string;
  name: string;
}

interface ForwardTargetsProps {
  messageId: string;
  search: string;
  isDisabled: boolean;
  onChosen: (conversationId: string, name: string) => void;
}

const ROW_HEIGHT = 56;

/** The list of chats. It keeps its order when new messages arrive, so that no row moves under the pointer. */
export function ForwardTargets({ messageId, search, isDisabled, onChosen }: ForwardTargetsProps) {
  // Must come before the targets, whose initial value depends on it.
  const hasFiles = Boolean(useMessageAttachments(messageId)?.length);
  const [targets] = useState(() => findTargets(getState()!, hasFiles));
  // A search of only spaces counts as none and shows all targets. Both sides of the comparison go
  // through toSearchableString, so they have the same form.
  const wanted = toSearchableString(search.trim());
  const found = wanted
    ? targets.filter(({ name }) => toSearchableString(name).includes(wanted))
    : targets;
  if (found.length === 0) {
    return (
      <div className={styles.targets}>
        <NoResultsForSearch searchTerm={search} />
      </div>
    );
  }
  return (
    <VirtualRows className={styles.targets} keys={found.map(({ id }) => id)} rowHeight={ROW_HEIGHT}>
      {(index, place) => {
        // The index refers to the filtered array, from which the keys were also made, and not to
        // targets.
        const { id, name } = found[index];
        // Unlike disabled, aria-disabled only describes the row and doesn't block presses, so
        // onPress has to check isDisabled itself.
        return (
          <SpaceButton
            className={styles.target}
            style={place}
            aria-disabled={isDisabled}
            onPress={() => !isDisabled && onChosen(id, name)}
          >
            <Avatar pubkey={id} size={40} />
            <ContactName pubkey={id} contactNameContext="contact-list-row" />
          </SpaceButton>
        );
      }}
    </VirtualRows>
  );
}

/** Returns the chats in which we can write, the most recently active first. */
function findTargets(state: InboxState, hasFiles: boolean): Target[] {
  // Chats without activeAt are left out, as are private chats that aren't approved. The filters
  // return new arrays, so the sorting doesn't reorder the list of the selector. With activeAt 300
  // and 500, the chat with 500 comes first.
  return getSortedConversations(state)
    .filter(
      convo => convo.activeAt && (!convo.isPrivate || convo.isApproved) && canWriteTo(state, convo),
    )
    .filter(convo => !hasFiles || takesFiles(convo))
    .sort((one, other) => (other.activeAt ?? 0) - (one.activeAt ?? 0))
    .map(({ id, isMe }) => ({
      id,
      name: isMe ? tr('noteToSelf') : getShownName(state, id),
    }));
}
