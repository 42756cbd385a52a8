/** Finds messages and makes models of their records. */
import type { MessageAttributes } from '../shared/message_records';
import { ask, type LoadedMessage } from '../shared/questions';
import type { StoredMessage } from '../shared/sql_operations';
import { channels } from './channels';

/** By default a model starts the timer of its message, and may save it. */
export interface LoadOptions {
  skipTimerInit?: boolean;
}

/**
 * The query and the model option share one object. `getLastMessagesByConversation` separates them
 * again, so a field added here goes into the channel call as well.
 */
interface LastMessages extends LoadOptions {
  conversationId: string;
  limit: number;
  skipMarkedAsDeleted?: boolean;
}

interface WindowOptions extends LoadOptions {
  returnQuotes?: boolean;
  /** The message in the middle of the page of messages. */
  messageId?: string | null;
}

/**
 * Each name must be a channel that resolves to a list of records. `loadWith` casts the result to
 * `StoredMessage[]`, so the compiler does not notice a name whose channel returns a number or a
 * single record.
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
  | 'getAllMessagesWithAttachmentsInConversationSentBefore'
  | 'findAllMessageFromSendersInConversation'
  | 'findAllMessageHashesInConversation'
  | 'findAllMessageHashesInConversationMatchingAuthor'
  | 'fetchAllGroupUpdateFailedMessage';

/**
 * `loadWith` already runs while this object is being created. That works because function
 * declarations are hoisted; a `const` arrow function further down would throw on import.
 */
export const messageLoaders = {
  getMessagesById: loadWith('getMessagesById'),
  getMessagesBySentAt: loadWith('getMessagesBySentAt'),
  getUnreadByConversation: loadWith('getUnreadByConversation'),
  getUnreadDisappearingByConversation: loadWith('getUnreadDisappearingByConversation'),
  getExpiredMessages: loadWith('getExpiredMessages'),
  getNextExpiringMessage: loadWith('getNextExpiringMessage'),
  getOutgoingWithoutExpiresAt: loadWith('getOutgoingWithoutExpiresAt'),
  getOutgoingNeitherSentNorFailed: loadWith('getOutgoingNeitherSentNorFailed'),
  getAllMessagesWithAttachmentsInConversationSentBefore: loadWith(
    'getAllMessagesWithAttachmentsInConversationSentBefore',
  ),
  findAllMessageFromSendersInConversation: loadWith('findAllMessageFromSendersInConversation'),
  findAllMessageHashesInConversation: loadWith('findAllMessageHashesInConversation'),
  findAllMessageHashesInConversationMatchingAuthor: loadWith(
    'findAllMessageHashesInConversationMatchingAuthor',
  ),
  fetchAllGroupUpdateFailedMessage: loadWith('fetchAllGroupUpdateFailedMessage'),

  async getMessageById(id: string, skipTimerInit = false): Promise<LoadedMessage | null> {
    return buildMessage(await channels.getMessageById(id), { skipTimerInit });
  },

  async getMessageByServerId(
    conversationId: string,
    serverId: number,
    skipTimerInit = false,
  ): Promise<LoadedMessage | null> {
    const record = await channels.getMessageByServerId(conversationId, serverId);
    return buildMessage(record, { skipTimerInit });
  },

  async getMessagesBySenderAndSentAt(
    messages: Array<{ source: string; timestamp: number }>,
  ): Promise<LoadedMessage[] | null> {
    // An empty result becomes null, not an empty list, so callers must check before they loop.
    // `skipTimerInit` is fixed to true on this path.
    return buildAnyMessages(await channels.getMessagesBySenderAndSentAt(messages));
  },

  async getMessagesByConvoIdAndSentAt(
    messages: Array<{ convoId: string; sentAt: number }>,
  ): Promise<LoadedMessage[] | null> {
    return buildAnyMessages(await channels.getMessagesByConvoIdAndSentAt(messages));
  },

  // The default `{}` lets callers leave out the options. A missing `messageId` is then sent as
  // null.
  async getMessagesByConversation(
    conversationId: string,
    { skipTimerInit, returnQuotes = false, messageId = null }: WindowOptions = {},
  ) {
    const options = { messageId, returnQuotes };
    const found = await channels.getMessagesByConversation(conversationId, options);
    // The order matters: the spread keeps the other fields of the result, then models replace both
    // lists of records. With the spread last, the raw records would win.
    return {
      ...found,
      messages: buildMessages(found.messages, { skipTimerInit }),
      quotedMessages: buildMessages(found.quotedMessages, { skipTimerInit }),
    };
  },

  getLastMessagesByConversation,

  async getLastMessageInConversation(conversationId: string): Promise<LoadedMessage | null> {
    const what = { conversationId, limit: 1, skipTimerInit: true };
    return (await getLastMessagesByConversation(what))[0] ?? null;
  },

  async getLastMessageIdInConversation(conversationId: string): Promise<string | null> {
    const what = { conversationId, limit: 1, skipTimerInit: true };
    return (await getLastMessagesByConversation(what))[0]?.id ?? null;
  },
};

/**
 * The rest pattern keeps `skipTimerInit` out of the query: `{ conversationId, limit: 1,
 * skipTimerInit: true }` sends only `conversationId` and `limit`.
 */
async function getLastMessagesByConversation({
  skipTimerInit,
  ...what
}: LastMessages): Promise<LoadedMessage[]> {
  return buildMessages(await channels.getLastMessagesByConversation(what), { skipTimerInit });
}

function loadWith<Name extends MessageFinder>(name: Name) {
  // Looks up the channel at each call, not when the loader is created, so a channel replaced
  // later, for example by a spy, is used.
  const find = (...args: unknown[]) =>
    (channels[name] as (...args: unknown[]) => Promise<StoredMessage[]>)(...args);
  // The parameter types come from the channel itself. No options are passed on, so `skipTimerInit`
  // stays unset.
  return async (...args: Parameters<(typeof channels)[Name]>): Promise<LoadedMessage[]> =>
    buildMessages(await find(...args));
}

function buildAnyMessages(records: StoredMessage[]): LoadedMessage[] | null {
  return records?.length ? buildMessages(records, { skipTimerInit: true }) : null;
}

function buildMessages(records: StoredMessage[], options?: LoadOptions): LoadedMessage[] {
  // Null entries are dropped, because `?? []` adds nothing to the flattened list: two records with
  // a null between them give at most two models, in the same order.
  return (records ?? []).flatMap(record => buildMessage(record, options) ?? []);
}

function buildMessage(
  record: StoredMessage | null,
  { skipTimerInit }: LoadOptions = {},
): LoadedMessage | null {
  if (!record) return null;
  // The flag goes into a copy, so the caller's record does not gain a field. Without the flag, the
  // record itself is passed on.
  const attributes = (skipTimerInit ? { ...record, skipTimerInit } : record) as MessageAttributes;
  return ask().buildMessage(attributes);
}
