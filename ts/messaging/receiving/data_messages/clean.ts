/** Checks what others send, and brings it into the form in which it is stored. */
import isEmpty from 'lodash/isEmpty.js';
import { PellamService } from '../../../../protos';
import type { AttachmentType } from '../../../shared/attachment_records';
import { longOrNumberToNumber } from '../../../util/long_or_number_to_number';
import { fromUInt8ArrayToBase64 } from '../../../util/string';

const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;
const ATTACHMENT_MAX = 32;

export type CleanDataMessage = ReturnType<typeof cleanIncomingDataMessage>;

/** Throws for a message that no version of ours sends. */
export function cleanIncomingDataMessage(message: PellamService.DataMessage) {
  const flags = message.flags ?? 0;
  const isTimerUpdate = (flags & EXPIRATION_TIMER_UPDATE) !== 0;
  if (flags !== 0 && !isTimerUpdate) throw new Error('Unknown flags in message');
  const count = message.attachments.length;
  if (!isTimerUpdate && count > ATTACHMENT_MAX) {
    throw new Error(
      `Too many attachments: ${count} included in one message, max is ${ATTACHMENT_MAX}`,
    );
  }
  const { quote } = message;
  return {
    flags,
    // a change of the timer says nothing else
    body: isTimerUpdate ? '' : (message.body ?? ''),
    attachments: isTimerUpdate ? [] : message.attachments.map(cleanAttachment),
    preview: message.preview.map(({ url, title, image }) => ({
      url: url ?? '',
      ...(title && { title }),
      ...(image && { image: cleanAttachment(image) }),
    })),
    quote: quote?.id
      ? { id: longOrNumberToNumber(quote.id), author: quote.author ?? '' }
      : undefined,
    reaction: message.reaction,
    communityInvitation: message.communityInvitation,
    profile: message.profile,
    profileKey: message.profileKey?.length ? message.profileKey : null,
    syncTarget: message.syncTarget,
    blocksCommunityMessageRequests: message.blocksCommunityMessageRequests ?? false,
    groupUpdateMessage: message.groupUpdateMessage,
  };
}

/** Some only bring a profile, or what else stands beside a text. */
export function messageHasVisibleContent(
  message: PellamService.DataMessage | CleanDataMessage,
): boolean {
  const { flags, body, attachments, quote, preview, communityInvitation, reaction } = message;
  return (
    Boolean(flags) ||
    [body, attachments, quote, preview, communityInvitation, reaction].some(part => !isEmpty(part))
  );
}

function cleanAttachment(pointer: PellamService.AttachmentPointer): AttachmentType {
  const { key, digest, deprecatedId, ...rest } = pointer;
  return {
    ...rest,
    id: 0,
    key: key ? fromUInt8ArrayToBase64(key) : null,
    digest: digest?.length ? fromUInt8ArrayToBase64(digest) : null,
  } as AttachmentType;
}
