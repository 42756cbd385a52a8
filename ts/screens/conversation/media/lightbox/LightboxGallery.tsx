import { useEffect, useState } from 'react';
import { saveURLAsFile } from '../../../../messaging/attachments/save';
import type { DialogOptions, LightboxMediaItem } from '../../../../shared/dialogs';
import { listen } from '../../../../shared/news';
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
  const remaining = useMediaThatRemain(media, conversationId);
  const [current, setCurrent] = useState(media[selectedIndex]);
  const index = remaining.indexOf(current);
  const [previous, next] = [remaining[index - 1], index < 0 ? undefined : remaining[index + 1]];
  const close = () => dispatch(updateLightBoxOptions(null));
  useEffect(() => {
    if (index < 0) dispatch(updateLightBoxOptions(null));
  }, [index, dispatch]);

  useKeysOnTop('lightBoxOptions', {
    ArrowLeft: previous && (() => setCurrent(previous)),
    ArrowRight: next && (() => setCurrent(next)),
    Escape: close,
  });
  if (index < 0) return null;
  return (
    <Lightbox
      objectURL={current.objectURL}
      contentType={current.contentType}
      caption={current.attachment.caption}
      onPrevious={previous && (() => setCurrent(previous))}
      onNext={next && (() => setCurrent(next))}
      onSave={() => void save(current, conversationId)}
      onClose={close}
    />
  );
}

function save({ objectURL = '', ...item }: LightboxMediaItem, conversationId: string) {
  if (objectURL.startsWith('data:')) {
    return settleSaving(
      saveURLAsFile({ filename: item.attachment.fileName ?? '', url: objectURL }),
    );
  }
  return saveFile({ ...item, index: item.index ?? 0, conversationId });
}

/** Returns the media without those whose messages were deleted or have disappeared in the meantime. */
function useMediaThatRemain(
  media: LightboxMediaItem[],
  conversationId: string,
): LightboxMediaItem[] {
  const [remaining, setRemaining] = useState(media);
  useEffect(() => {
    return listen('messagesGone', ({ conversationId: emptied, messageIds }) => {
      if (emptied !== conversationId) return;
      setRemaining(before => {
        const kept = messageIds ? before.filter(one => !messageIds.includes(one.messageId)) : [];
        return kept.length < before.length ? kept : before;
      });
    });
  }, [conversationId]);
  return remaining;
}
