/** Shows desktop notifications, and reports clicks on them. */
import type { PageNotification } from '../channel/own_contract';
import { ownHandlers } from './connect';
import { notifyRuntime } from './own_calls';

const LARGEST_PICTURE = 128;

export type NotificationOptions = {
  title: string;
  body: string;
  /** The URL of a picture, which may be a "blob:" or "data:" URL. */
  icon?: string;
  onClick: () => void;
};

const clicks = new Map<number, () => void>();
let lastId = 0;

ownHandlers.listen('runtime:notification-clicked', id => clicks.get(id)?.());
ownHandlers.listen('runtime:notification-closed', id => clicks.delete(id));

/** Shows a silent notification. Does nothing if the desktop has no notification service. */
export function showNotification({ title, body, icon, onClick }: NotificationOptions): {
  close(): void;
} {
  const id = ++lastId;
  clicks.set(id, onClick);
  void readPicture(icon).then(image => {
    if (clicks.has(id)) notifyRuntime('runtime:notify', id, { title, body, image });
  });
  return {
    close() {
      clicks.delete(id);
      notifyRuntime('runtime:close-notification', id);
    },
  };
}

/**
 * Reads the pixels of a picture. If that fails, resolves to undefined, so that the notification is shown
 * without it.
 */
async function readPicture(address: string | undefined): Promise<PageNotification['image']> {
  if (!address) return undefined;
  try {
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    const { naturalWidth, naturalHeight } = picture;
    const scale = Math.min(1, LARGEST_PICTURE / Math.max(naturalWidth, naturalHeight));
    const width = Math.max(1, Math.round(naturalWidth * scale));
    const height = Math.max(1, Math.round(naturalHeight * scale));
    const context = new OffscreenCanvas(width, height).getContext('2d');
    context?.drawImage(picture, 0, 0, width, height);
    const pixels = context?.getImageData(0, 0, width, height).data;
    return pixels && { width, height, pixels: new Uint8Array(pixels) };
  } catch {
    return undefined;
  }
}
