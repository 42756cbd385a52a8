/*
 * Holds the list of media and the selected item, and passes one item at a time to `Lightbox`. The
 * list follows two events, one for messages that are gone and one for messages that changed. The
 * selection is kept as an item and its index is looked up in each render, so the view stays on the
 * same file when others before it vanish. If the selected file itself is gone, or nothing was
 * selected, the gallery closes through the store.
 */
import { useEffect, useState } from 'react';
import { saveURLAsFile } from '../../../../messaging/attachments/save';
import type { DialogOptions, LightboxMediaItem } from '../../../../shared/dialogs';
import { listen } from '../../../../shared/events';
import type { PropsForMessage } from '../../../../shared/message_records';
import { updateLightBoxOptions } from '../../../../store/dialogs/slice';
import { useAppDispatch } from '../../../../store/hooks';
import { saveFile, settleSaving } from '../../../actions/save_file';
import { Lightbox } from './Lightbox';
import { useKeysOnTop } from './use_keys_on_top';

/** Shows pictures and videos one at a time, in the whole window. */
export default function LightboxGallery({
  conversationId,
  media,
  selectedIndex = -1,
}: DialogOptions['lightBoxOptions']) {
  const dispatch = useAppDispatch();
  const remaining = useCurrentMedia(media, conversationId);
  const [selected, setSelected] = useState(media[selectedIndex]);
  // Compares the ids and not the objects, because `addDownloads` replaces an item with a copy when
  // its file arrives.
  const index = remaining.findIndex(
    one => one.messageId === selected?.messageId && one.index === selected.index,
  );
  const current = remaining[index];
  // At index -1, `index + 1` would be 0 and wrongly offer the first item as the next one. `index -
  // 1` needs no check, since no item is at -1 or -2.
  const [previous, next] = [remaining[index - 1], index < 0 ? undefined : remaining[index + 1]];
  const close = () => dispatch(updateLightBoxOptions(null));
  useEffect(() => {
    // Rendering must not change the store, so this waits for the effect. Until then the component
    // renders nothing.
    if (index < 0) dispatch(updateLightBoxOptions(null));
  }, [index, dispatch]);

  useKeysOnTop('lightBoxOptions', {
    ArrowLeft: previous && (() => setSelected(previous)),
    ArrowRight: next && (() => setSelected(next)),
    Escape: close,
  });
  if (index < 0) return null;
  return (
    <Lightbox
      objectURL={current.objectURL}
      contentType={current.contentType}
      caption={current.attachment.caption}
      onPrevious={previous && (() => setSelected(previous))}
      onNext={next && (() => setSelected(next))}
      onSave={current.objectURL ? () => void save(current, conversationId) : undefined}
      onClose={close}
    />
  );
}

function save({ objectURL = '', ...item }: LightboxMediaItem, conversationId: string) {
  // A `data:` URL contains the whole file and can be saved directly. Other files are found again
  // by their message and index.
  if (objectURL.startsWith('data:')) {
    return settleSaving(
      saveURLAsFile({ filename: item.attachment.fileName ?? '', url: objectURL }),
    );
  }
  return saveFile({ ...item, index: item.index ?? 0, conversationId });
}

/**
 * Returns the media as they are now: without those whose messages were deleted or have disappeared, and with
 * the files that were downloaded in the meantime.
 */
function useCurrentMedia(media: LightboxMediaItem[], conversationId: string): LightboxMediaItem[] {
  // `media` counts only as the initial value; later changes come from the events.
  const [current, setCurrent] = useState(media);
  useEffect(() => {
    return listen('messagesGone', ({ conversationId: emptied, messageIds }) => {
      if (emptied !== conversationId) return;
      setCurrent(before => {
        // Without `messageIds` the whole conversation was emptied, so nothing is kept. If nothing
        // was removed, the old array is returned, which spares a render.
        const kept = messageIds ? before.filter(one => !messageIds.includes(one.messageId)) : [];
        return kept.length < before.length ? kept : before;
      });
    });
  }, [conversationId]);
  useEffect(() => {
    return listen('messagesChanged', changed => {
      for (const { propsForMessage } of changed) {
        // Each update starts from the result of the one before, so several changed messages in one
        // event don't overwrite each other.
        setCurrent(before => addDownloads(before, propsForMessage));
      }
    });
  }, []);
  return current;
}

function addDownloads(media: LightboxMediaItem[], message: PropsForMessage): LightboxMediaItem[] {
  // Only items without a URL are filled in; a file that can already be shown is left alone. If the
  // changed message still has no URL, the item stays `undefined` there and goes on waiting.
  const isWaiting = (one: LightboxMediaItem) => one.messageId === message.id && !one.objectURL;
  if (!media.some(isWaiting)) return media;
  return media.map(item => {
    const attachment = isWaiting(item) && message.attachments?.[item.index ?? 0];
    return attachment ? { ...item, attachment, objectURL: attachment.url || undefined } : item;
  });
}
