/** Stores messages that only a later version can read. */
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
