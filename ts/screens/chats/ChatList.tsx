import { useVirtualizer } from '@tanstack/react-virtual';
import { useRef } from 'react';
import styles from './chats.module.css';
import { CHAT_ROW_HEIGHT, ZeltoChatRow } from './ZeltoChatRow';

/** However many chats there are, only those in view are drawn. */
export function ChatList({ ids }: { ids: string[] }) {
  const scroller = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: ids.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => CHAT_ROW_HEIGHT,
    getItemKey: index => ids[index],
    overscan: 5,
  });
  return (
    <div ref={scroller} className={styles.list} data-testid="chat-list">
      <div style={{ position: 'relative', height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start }) => (
          <ZeltoChatRow key={key} conversationId={ids[index]} style={{ top: start }} />
        ))}
      </div>
    </div>
  );
}
