/** Sets the callbacks through which lower layers call functions of higher ones. */
import { rebuildConfigObjects } from '../../messaging/config_sync/group_objects';
import { writeMissedEdits } from '../../messaging/config_sync/missed_edits';
import { ConversationModel } from '../../messaging/conversations/conversation';
import { updateExpiringMessagesCheck } from '../../messaging/disappearing/expiry_timer';
import { MessageModel } from '../../messaging/messages/message';
import { answerQuestions } from '../../shared/questions';

answerQuestions({
  // Lower layers get finished models through these two functions, without importing the model
  // classes.
  buildMessage: record => new MessageModel(record, true),
  buildConversation: record => new ConversationModel(record),
  checkExpiringMessages: updateExpiringMessagesCheck,
  async rebuildConfigObjects() {
    // This calls the imported function, not the method of the same name around it. If it rejects,
    // the missed edits are not written and the caller gets the error.
    await rebuildConfigObjects();
    await writeMissedEdits();
  },
});
