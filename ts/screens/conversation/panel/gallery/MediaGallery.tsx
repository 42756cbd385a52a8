/*
 * Switches between two lists of attachments with a single piece of state, the selected tab. The
 * tab name is the key into the props, the button labels and the texts for an empty list, so these
 * three records must have the same keys. A non-empty list goes to AttachmentSection, which picks
 * the component for its items and gives each of them the whole list.
 */
import { useState } from 'react';
import { tr } from '../../../../localization/locale_tools';
import type { LightboxMediaItem } from '../../../../shared/dialogs';
import { moveFocusWithArrows } from '../../../../ui/keyboard/arrow_keys';
import { DocumentListItem } from './DocumentListItem';
import styles from './gallery.module.css';
import { MediaGridItem } from './MediaGridItem';

type Tab = 'media' | 'documents';

/**
 * These are localization tokens, not visible texts: tr turns them into the user's language. The
 * documents tab uses the token "files".
 */
const LABELS = { media: 'media', documents: 'files' } as const;
const EMPTY = { media: 'attachmentsMediaEmpty', documents: 'attachmentsFilesEmpty' } as const;

/** Both lists start with the newest file. */
type MediaGalleryProps = Record<Tab, LightboxMediaItem[]>;

/** Two tabs: the pictures and videos of a conversation, and its other files. */
export function MediaGallery(lists: MediaGalleryProps) {
  const [selected, setSelected] = useState<Tab>('media');
  // The props object has one list per tab, so the tab name selects the list without a condition.
  const items = lists[selected];
  return (
    <div className={styles.gallery}>
      <div className={styles.tabs} role="tablist" onKeyDown={moveFocusWithArrows}>
        {(['media', 'documents'] as const).map(tab => (
          <button
            key={tab}
            type="button"
            role="tab"
            className={styles.tab}
            aria-selected={tab === selected}
            onClick={() => setSelected(tab)}
          >
            {tr(LABELS[tab])}
          </button>
        ))}
      </div>
      <div className={styles.content} role="tabpanel">
        {items.length > 0 ? (
          <AttachmentSection type={selected} mediaItems={items} />
        ) : (
          <div className={styles.empty}>{tr(EMPTY[selected])}</div>
        )}
      </div>
    </div>
  );
}

interface AttachmentSectionProps {
  type: Tab;
  mediaItems: LightboxMediaItem[];
}

/**
 * Renders the items in the order given, without sorting. A message can hold several files, so the
 * message ID alone would not be a unique key: files 0 and 1 of message "a" get the keys "a-0" and
 * "a-1".
 */
function AttachmentSection({ type, mediaItems }: AttachmentSectionProps) {
  const Item = type === 'media' ? MediaGridItem : DocumentListItem;
  return (
    <div className={type === 'media' ? styles.grid : styles.list}>
      {mediaItems.map(item => (
        <Item key={`${item.messageId}-${item.index}`} mediaItem={item} mediaItems={mediaItems} />
      ))}
    </div>
  );
}
