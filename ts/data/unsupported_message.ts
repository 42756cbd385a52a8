/** Messages that this version cannot read yet and a later one can. */
import { forwardTo } from './channels';

export const UnsupportedMessageData = forwardTo(
  'insertUnsupportedMessage',
  'setUnsupportedMessagePlaceholder',
  'enforceUnsupportedMessageLimits',
  'markNewerFormatUnsupportedMessagesAttempted',
  'getUnknownTypeUnsupportedMessagesToReprocess',
  'setUnsupportedMessageAttemptVersion',
  'removeUnsupportedMessageById',
  'removeUnsupportedMessagesByPlaceholderIds',
  'removeUnsupportedMessagesBySenderAndSentTimestamp',
  'setUnsupportedMessageExpiry',
);
