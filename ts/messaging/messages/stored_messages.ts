/** Loads messages from the database as models. `Data` has the same functions, which return plain records. */
import { Data } from '../../data/data';
import type { MessageAttributes } from '../../shared/message_records';
import type { StoredMessage } from '../../shared/sql_operations';
import { MessageModel } from './message';

/**
 * If a message's timer is running, but its time of expiry is missing, loading the message sets and saves that
 * time. `skipTimerInit` prevents this.
 */
interface LoadOptions {
  skipTimerInit?: boolean;
}

interface LastMessages extends LoadOptions {
  conversationId: string;
  limit: number;
  skipMarkedAsDeleted?: boolean;
}

interface WindowOptions extends LoadOptions {
  returnQuotes?: boolean;
  /** Loads the messages around the one with this id. */
  messageId?: string | null;
}

/**
 * Only functions that return a list of records belong here, because `loadWith` builds a model from
 * each element. A new name also needs its own entry in `StoredMessages`.
 */
type MessageFinder =
  | 'getMessagesById'
  | 'getMessagesBySentAt'
  | 'getUnreadByConversation'
  | 'getUnreadDisappearingByConversation'
  | 'getExpiredMessages'
  | 'getNextExpiringMessage'
  | 'getOutgoingWithoutExpiresAt'
  | 'getOutgoingNeitherSentNorFailed'
  | 'getMessagesWithUnqueuedFiles'
  | 'getAllMessagesWithAttachmentsInConversationSentBefore'
  | 'findAllMessageFromSendersInConversation'
  | 'findAllMessageHashesInConversation'
  | 'findAllMessageHashesInConversationMatchingAuthor'
  | 'fetchAllGroupUpdateFailedMessage';

/**
 * The loaders differ in what they do to timers. Those made by `loadWith` pass no options, so
 * loading may set and save a time of expiry. The searches by time of sending and the two for the
 * last message prevent this, and the others leave the choice to the caller.
 */
export const StoredMessages = {
  getMessagesById: loadWith('getMessagesById'),
  getMessagesBySentAt: loadWith('getMessagesBySentAt'),
  getUnreadByConversation: loadWith('getUnreadByConversation'),
  getUnreadDisappearingByConversation: loadWith('getUnreadDisappearingByConversation'),
  getExpiredMessages: loadWith('getExpiredMessages'),
  getNextExpiringMessage: loadWith('getNextExpiringMessage'),
  getOutgoingWithoutExpiresAt: loadWith('getOutgoingWithoutExpiresAt'),
  getOutgoingNeitherSentNorFailed: loadWith('getOutgoingNeitherSentNorFailed'),
  getMessagesWithUnqueuedFiles: loadWith('getMessagesWithUnqueuedFiles'),
  getAllMessagesWithAttachmentsInConversationSentBefore: loadWith(
    'getAllMessagesWithAttachmentsInConversationSentBefore',
  ),
  findAllMessageFromSendersInConversation: loadWith('findAllMessageFromSendersInConversation'),
  findAllMessageHashesInConversation: loadWith('findAllMessageHashesInConversation'),
  findAllMessageHashesInConversationMatchingAuthor: loadWith(
    'findAllMessageHashesInConversationMatchingAuthor',
  ),
  fetchAllGroupUpdateFailedMessage: loadWith('fetchAllGroupUpdateFailedMessage'),

  async getMessageById(id: string, skipTimerInit = false): Promise<MessageModel | null> {
    return buildMessage(await Data.getMessageById(id), { skipTimerInit });
  },

  async getMessageByServerId(
    conversationId: string,
    serverId: number,
    skipTimerInit = false,
  ): Promise<MessageModel | null> {
    const record = await Data.getMessageByServerId(conversationId, serverId);
    return buildMessage(record, { skipTimerInit });
  },

  async getMessagesBySenderAndSentAt(
    messages: Array<{ source: string; timestamp: number }>,
  ): Promise<MessageModel[] | null> {
    return buildAnyMessages(await Data.getMessagesBySenderAndSentAt(messages));
  },

  async getMessagesByConvoIdAndSentAt(
    messages: Array<{ convoId: string; sentAt: number }>,
  ): Promise<MessageModel[] | null> {
    return buildAnyMessages(await Data.getMessagesByConvoIdAndSentAt(messages));
  },

  async getMessagesByConversation(
    conversationId: string,
    { skipTimerInit, returnQuotes = false, messageId = null }: WindowOptions = {},
  ) {
    const options = { messageId, returnQuotes };
    // `skipTimerInit` isn't passed to the query, since it only concerns the models that are built
    // from the result.
    const found = await Data.getMessagesByConversation(conversationId, options);
    // Keeps whatever else the query returned and replaces only the two lists of records with
    // models. If the quotes are missing, the caller gets an empty list.
    return {
      ...found,
      messages: buildMessages(found.messages, { skipTimerInit }),
      quotedMessages: buildMessages(found.quotedMessages, { skipTimerInit }),
    };
  },

  getLastMessagesByConversation,

  async getLastMessageInConversation(conversationId: string): Promise<MessageModel | null> {
    // Looking up the last message should change nothing. Without `skipTimerInit`, it could save a
    // new time of expiry.
    const what = { conversationId, limit: 1, skipTimerInit: true };
    return (await getLastMessagesByConversation(what))[0] ?? null;
  },

  async getLastMessageIdInConversation(conversationId: string): Promise<string | null> {
    const what = { conversationId, limit: 1, skipTimerInit: true };
    // An empty conversation gives an empty list, so the first element is undefined and the result
    // is null.
    return (await getLastMessagesByConversation(what))[0]?.id ?? null;
  },
};

/**
 * Separates the option for the models from those for the query. As a function outside the object,
 * it can be called by the methods above without `this`.
 */
async function getLastMessagesByConversation({
  skipTimerInit,
  ...what
}: LastMessages): Promise<MessageModel[]> {
  return buildMessages(await Data.getLastMessagesByConversation(what), { skipTimerInit });
}

/**
 * `StoredMessages` calls this while it is being created, further up. That works because function
 * declarations are hoisted; an arrow function in a `const` would throw there.
 */
function loadWith<Name extends MessageFinder>(name: Name) {
  // Looks up `Data[name]` at each call rather than once. The cast is needed because the compiler
  // can't match the arguments to a name that is still generic; the function returned below
  // restores the exact parameter types for callers.
  const find = (...args: unknown[]) =>
    (Data[name] as (...args: unknown[]) => Promise<StoredMessage[]>)(...args);
  return async (...args: Parameters<(typeof Data)[Name]>): Promise<MessageModel[]> =>
    buildMessages(await find(...args));
}

/**
 * Returns null instead of an empty list when nothing is found, unlike `buildMessages`, so callers
 * have to check for it.
 */
function buildAnyMessages(records: StoredMessage[]): MessageModel[] | null {
  return records?.length ? buildMessages(records, { skipTimerInit: true }) : null;
}

function buildMessages(records: StoredMessage[], options?: LoadOptions): MessageModel[] {
  // `?? []` makes `flatMap` drop records that give no model: a record, a null and another record
  // result in two models. A missing list counts as empty.
  return (records ?? []).flatMap(record => buildMessage(record, options) ?? []);
}

function buildMessage(
  record: StoredMessage | null,
  { skipTimerInit }: LoadOptions = {},
): MessageModel | null {
  if (!record) return null;
  // The option reaches the model as one of its attributes. It is added to a copy, so that it
  // doesn't end up in the record that the caller passed.
  const attributes = (skipTimerInit ? { ...record, skipTimerInit } : record) as MessageAttributes;
  return new MessageModel(attributes, true);
}
