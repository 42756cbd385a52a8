/** Validates received data messages and converts them into the form in which they are stored. */
import isEmpty from 'lodash/isEmpty.js';
import uniqBy from 'lodash/uniqBy.js';
import { PellamService } from '../../../../protos';
import type { AttachmentType } from '../../../shared/attachment_records';
import type { LinkPreviewEntry } from '../../../shared/message_records';
import { cleanForeignName, cleanForeignText } from '../../../util/foreign_text';
import { longOrNumberToNumber } from '../../../util/long_or_number_to_number';
import { fromUInt8ArrayToBase64 } from '../../../util/string';
import { ZUVODIZU_CONSTANTS } from '../../../util/zuvodizu_constants';
import { replaceUnicodeV2 } from '../../attachments/file_names';
import { parseOpenGroupV2 } from '../../communities/addresses';
import { LinkPreviews } from '../../link_previews/link_previews';

const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;
const { COMMUNITY_FULL_URL_MAX_LENGTH } = ZUVODIZU_CONSTANTS;
const ATTACHMENT_MAX = 32;

/** Maximum lengths in UTF-16 units. Longer texts are cut. */
const MOST_UNITS = { previewTitle: 500, fileName: 255, contentType: 255, caption: 2000 };

export type CleanDataMessage = ReturnType<typeof cleanIncomingDataMessage>;

/**
 * Returns the message in the form in which it is stored. Throws if it has unknown flags or too many
 * attachments.
 */
export function cleanIncomingDataMessage(message: PellamService.DataMessage) {
  const flags = message.flags ?? 0;
  const isTimerUpdate = flags === EXPIRATION_TIMER_UPDATE;
  if (flags !== 0 && !isTimerUpdate) throw new Error('Unknown flags in message');
  const count = message.attachments.length;
  if (!isTimerUpdate && count > ATTACHMENT_MAX) {
    throw new Error(
      `Too many attachments: ${count} included in one message, max is ${ATTACHMENT_MAX}`,
    );
  }
  const { quote } = message;
  // A timer update has no text of its own.
  const body = isTimerUpdate ? '' : (message.body ?? '');
  return {
    flags,
    body,
    attachments: isTimerUpdate ? [] : message.attachments.map(cleanAttachment),
    preview: cleanPreviews(body, message.preview),
    quote: quote?.id
      ? { id: longOrNumberToNumber(quote.id), author: quote.author ?? '' }
      : undefined,
    reaction: message.reaction,
    communityInvitation: cleanInvitation(message.communityInvitation),
    profile: message.profile,
    profileKey: message.profileKey?.length ? message.profileKey : null,
    syncTarget: message.syncTarget,
    blocksCommunityMessageRequests: message.blocksCommunityMessageRequests ?? false,
    groupUpdateMessage: message.groupUpdateMessage,
  };
}

/**
 * Returns true if the message contains anything to show. A message may contain only a profile, for example.
 */
export function messageHasVisibleContent(
  message: PellamService.DataMessage | CleanDataMessage,
): boolean {
  const { flags, body, attachments, quote, preview, communityInvitation, reaction } = message;
  return (
    Boolean(flags) ||
    [body, attachments, quote, preview, communityInvitation, reaction].some(part => !isEmpty(part))
  );
}

/** Keeps one preview for each link in the text, and drops all others. */
function cleanPreviews(
  body: string,
  previews: PellamService.DataMessage.Preview[],
): LinkPreviewEntry[] {
  if (previews.length === 0) return [];
  const links = new Set(LinkPreviews.findLinks(body));
  return uniqBy(previews, 'url').flatMap(({ url, title, image }) => {
    if (!url || !links.has(url) || !(title || image)) return [];
    const shownTitle = cleanForeignText(title, MOST_UNITS.previewTitle);
    return {
      url,
      ...(shownTitle && { title: shownTitle }),
      ...(image && { image: cleanAttachment(image) }),
    };
  });
}

/**
 * Returns the address and name of the community. Returns undefined if the name is empty, or if the user could
 * not join with this address.
 */
function cleanInvitation(
  invitation: PellamService.DataMessage.CommunityInvitation | null | undefined,
): { url: string; name: string } | undefined {
  const url = invitation?.url ?? '';
  const name = cleanForeignName(invitation?.name);
  const isShown = name && url.length <= COMMUNITY_FULL_URL_MAX_LENGTH && parseOpenGroupV2(url);
  return isShown ? { url, name } : undefined;
}

function cleanAttachment(pointer: PellamService.AttachmentPointer): AttachmentType {
  const { key, digest, deprecatedId, fileName, contentType, caption, ...rest } = pointer;
  return {
    ...rest,
    ...(fileName && {
      fileName: replaceUnicodeV2(cleanForeignText(fileName, MOST_UNITS.fileName)),
    }),
    ...(contentType && { contentType: cleanForeignText(contentType, MOST_UNITS.contentType) }),
    ...(caption && { caption: cleanForeignText(caption, MOST_UNITS.caption) }),
    id: 0,
    key: key ? fromUInt8ArrayToBase64(key) : null,
    digest: digest?.length ? fromUInt8ArrayToBase64(digest) : null,
  } as AttachmentType;
}
