/** Tells what a newer version has sent from what nobody can read. */
import isEmpty from 'lodash/isEmpty.js';
import {
  HIGHEST_KNOWN_CONTENT_FIELD_NUMBER,
  type PellamService,
  topLevelFieldNumbers,
} from '../../../../protos';
import { messageHasVisibleContent } from '../data_messages/clean';

/** Of our own swarm's messages alone: this version begins none of them so. */
export function isNewerFormatData(rawData: Uint8Array): boolean {
  return rawData[0] === 0;
}

/** Whatever stands beside a part that we know is ignored. */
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
