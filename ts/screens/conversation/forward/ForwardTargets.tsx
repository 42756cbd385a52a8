import { useVirtualizer } from '@tanstack/react-virtual';
import { type CSSProperties, useRef, useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { PubKey } from '../../../shared/pub_key';
import { getConversationUsername } from '../../../store/conversations/hooks';
import { getSortedConversations } from '../../../store/conversations/list';
import { canWriteTo } from '../../../store/conversations/selected';
import { getState } from '../../../store/page_store';
import type { InboxState } from '../../../store/store';
import { SpaceButton } from '../../../ui/buttons/SpaceButton';
import { Avatar } from '../../common/avatar/Avatar';
import { NoResultsForSearch } from '../../common/search/nobody';
import styles from './forward.module.css';

interface Target {
  id: string;
  name: string;
}

interface ForwardTargetsProps {
  search: string;
  isDisabled: boolean;
  onChosen: (conversationId: string, name: string) => void;
}

const ROW_HEIGHT = 56;

/** Keeps its order while chats go on around it: no row moves away under the pointer. */
export function ForwardTargets({ search, isDisabled, onChosen }: ForwardTargetsProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const [targets] = useState(() => findTargets(getState()!));
  const wanted = search.toLowerCase();
  const found = wanted
    ? targets.filter(({ name }) => name.toLowerCase().includes(wanted))
    : targets;
  const rows = useVirtualizer({
    count: found.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    getItemKey: index => found[index].id,
    overscan: 5,
  });
  return (
    <div ref={scroller} className={styles.targets}>
      {found.length === 0 && <NoResultsForSearch searchTerm={search} />}
      <div style={{ position: 'relative', height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start }) => {
          const { id, name } = found[index];
          const place: CSSProperties = { top: start, height: ROW_HEIGHT };
          return (
            <SpaceButton
              key={key}
              className={styles.target}
              style={place}
              aria-disabled={isDisabled}
              onPress={() => !isDisabled && onChosen(id, name)}
            >
              <Avatar pubkey={id} size={40} />
              <span dir="auto">{name}</span>
            </SpaceButton>
          );
        })}
      </div>
    </div>
  );
}

/** Where we may write, the latest first. */
function findTargets(state: InboxState): Target[] {
  return getSortedConversations(state)
    .filter(
      convo => convo.activeAt && (!convo.isPrivate || convo.isApproved) && canWriteTo(state, convo),
    )
    .sort((one, other) => (other.activeAt ?? 0) - (one.activeAt ?? 0))
    .map(({ id, isMe }) => ({
      id,
      name: isMe ? tr('noteToSelf') : getConversationUsername(state, id) || PubKey.shorten(id),
    }));
}
