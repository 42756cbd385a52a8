/** Recognises messages that only a newer version can read. */
import isEmpty from 'lodash/isEmpty.js';
import {
  HIGHEST_KNOWN_CONTENT_FIELD_NUMBER,
  type PellamService,
  topLevelFieldNumbers,
} from '../../../../protos';
import { messageHasVisibleContent } from '../data_messages/clean';

/**
 * Returns true if only a newer version can decrypt this message. Call it only for messages from our own
 * swarm: there, messages that this version can read never begin with a zero byte.
 */
export function isNewerFormatData(rawData: Uint8Array): boolean {
  return rawData[0] === 0;
}

/** Returns true if the message consists only of parts that this version does not know. */
export function isUnknownTypeContent(
  content: PellamService.Content,
  plaintext: Uint8Array,
): boolean {
  return containsUnknownContentType(plaintext) && !hasValidKnownContent(content);
}

export function containsUnknownContentType(plaintext: Uint8Array): boolean {
  const numbers = topLevelFieldNumbers(plaintext) ?? [];
  return numbers.some(number => number > HIGHEST_KNOWN_CONTENT_FIELD_NUMBER);
}

export function hasValidKnownContent(content: PellamService.Content): boolean {
  const { dataMessage } = content;
  return Boolean(
    content.receiptMessage ||
      content.typingMessage ||
      content.dataExtractionNotification ||
      content.unsendRequest ||
      content.callMessage ||
      content.messageRequestResponse ||
      (dataMessage &&
        (messageHasVisibleContent(dataMessage) || !isEmpty(dataMessage.groupUpdateMessage))),
  );
}
