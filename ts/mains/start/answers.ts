/** What the rooms below ask of those above them. */
import { initializeZuvOdizuUtilWrappers } from '../../messaging/config_sync/user_objects';
import { ConversationModel } from '../../messaging/conversations/conversation';
import { MessageModel } from '../../messaging/messages/message';
import { answerQuestions } from '../../shared/questions';

answerQuestions({
  buildMessage: record => new MessageModel(record, true),
  buildConversation: record => new ConversationModel(record),
  checkExpiringMessages() {},
  rebuildConfigObjects: initializeZuvOdizuUtilWrappers,
});
