/*
 * Turns the body of an incoming message into a stored status or a recorded view. After the sender
 * check, the prefix decides whether the bytes are decoded as a `StoryMessage` or a
 * `ReceiptMessage`. Their fields come from another device, so texts and gradients are shortened
 * and unusable photo pointers rejected before anything reaches `StatusStore`. A photo status is
 * stored with just its pointer, and `download` adds the file later.
 */
import { zeltostatus } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { log } from '../../util/logger';
import { longOrNumberToNumber } from '../../util/long_or_number_to_number';
import { cutAfterCharacters, fromBase64ToArray, fromUInt8ArrayToBase64 } from '../../util/string';
import { ZUVODIZU_CONSTANTS } from '../../util/zuvodizu_constants';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { STATUS_PREFIX, VIEWED_PREFIX } from './bodies';
import { isAcceptedSender } from './contacts';
import { download } from './download';
import {
  MOST_CHARACTERS,
  STATUS_TTL_MS,
  type StatusRow,
  StatusStore,
  type StatusText,
} from './store';

/** Handles a message that contains a status or a view receipt. Never rejects. */
export async function onStatusMessage(sender: string, sentAt: number, body: string): Promise<void> {
  if (UserUtils.isUsFromCache(sender)) return;
  if (!isAcceptedSender(sender)) {
    log.info('[dudizuz status] dropping status traffic from a non-contact');
    return;
  }
  // Both handlers are synchronous, so an error thrown while decoding malformed bytes is caught
  // here.
  try {
    if (body.startsWith(STATUS_PREFIX)) receiveStatus(sender, sentAt, readBytes(body));
    else if (body.startsWith(VIEWED_PREFIX)) receiveReceipt(sender, readBytes(body));
  } catch (error) {
    log.warn('[dudizuz status] bad status message', (error as Error).message);
  }
}

/**
 * Both prefixes contain a single comma, at their end, so the base64 part starts right after the
 * first comma.
 */
const readBytes = (body: string) => fromBase64ToArray(body.slice(body.indexOf(',') + 1));

/** Stores a received status. Ignores expired ones, and those that are stored already. */
function receiveStatus(author: string, ts: number, bytes: Uint8Array): void {
  // An age of exactly `STATUS_TTL_MS` counts as expired. A status dated in the future has a
  // negative age and passes.
  if (readExpiryClock() - ts >= STATUS_TTL_MS) return;
  const { textAttachment, fileAttachment } = zeltostatus.StoryMessage.decode(bytes);
  const row = { author, ts, viewed: false, mine: false };
  if (textAttachment) {
    StatusStore.insert({ ...row, kind: 'text', text: textOf(textAttachment) });
    return;
  }
  const remote = fileAttachment && findPhoto(fileAttachment);
  if (!remote) return;
  const caption = cut(fileAttachment.caption, LONGEST_CAPTION);
  // The row has to be stored first, since `download` looks up the pointer by author and time.
  if (StatusStore.insert({ ...row, kind: 'image', remote, caption })) void download(author, ts);
}

function receiveReceipt(viewer: string, bytes: Uint8Array): void {
  const { type, timestamp } = zeltostatus.ReceiptMessage.decode(bytes);
  if (type !== zeltostatus.ReceiptMessage.Type.VIEWED) return;
  // The times become numbers before they enter the `Set`, which compares objects by identity and
  // would keep two equal `Long` values.
  for (const ts of new Set(timestamp.map(longOrNumberToNumber))) {
    if (StatusStore.isMine(ts)) StatusStore.addViewer(ts, viewer, readExpiryClock());
  }
}

/**
 * Optional fields that are missing or zero are left out of the row instead of being stored as
 * undefined.
 */
function textOf(received: zeltostatus.TextAttachment): StatusText {
  const { text, textStyle, textForegroundColor, textBackgroundColor, color, gradient } = received;
  return {
    text: cut(text, MOST_CHARACTERS.text),
    textStyle: textStyle ?? 0,
    ...(textForegroundColor && { textForegroundColor }),
    ...(textBackgroundColor && { textBackgroundColor }),
    ...(color && { color }),
    ...(gradient && {
      gradient: {
        angle: gradient.angle ?? 0,
        colors: gradient.colors.slice(0, MOST_COLOURS),
        positions: gradient.positions.slice(0, MOST_COLOURS),
      },
    }),
  };
}

/** Longer than the captions that we can write, since other senders may allow more. */
const LONGEST_CAPTION = ZUVODIZU_CONSTANTS.MESSAGE_CHARACTER_LIMIT_STANDARD;
/**
 * Limits colours and positions alike, so that those that are kept still match by index.
 */
const MOST_COLOURS = 16;

/** In code units, since a single visible character can consist of thousands. */
const LONGEST_TEXT = 10_000;

/** Truncates texts, because the layout of an endless word would block the window for minutes. */
const cut = (text: string | null | undefined, most: number): string =>
  cutAfterCharacters((text ?? '').slice(0, LONGEST_TEXT), most);

/**
 * Returns undefined if the address or key is missing or empty, or if the type is not an image; the
 * caller then drops the status.
 */
function findPhoto(pointer: zeltostatus.AttachmentPointer): StatusRow['remote'] {
  const { cdnKey: url, contentType, key, size } = pointer;
  if (!url || !key?.length || !contentType?.startsWith('image/')) return undefined;
  return { url, key: fromUInt8ArrayToBase64(key), size: size ?? 0, contentType };
}
