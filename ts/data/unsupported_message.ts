/** Stores received messages that this version can't read, so that a later version can show them. */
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
