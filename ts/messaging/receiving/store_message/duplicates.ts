import uniqBy from 'lodash/uniqBy.js';
import type { MessageAttributes } from '../../../shared/message_records';
import { log } from '../../../util/logger';
import { replaceUnicodeV2 } from '../../attachments/file_names';
import type { ConversationModel } from '../../conversations/conversation';
import type { MessageModel } from '../../messages/message';
import { StoredMessages } from '../../messages/stored_messages';
import { findStoredPosts } from '../../messages/stored_posts';
import type { Arrival } from './arrival';
import { cutToLimit } from './cut_to_limit';
import { completeUnansweredMessage, completeUnansweredPosts } from './unanswered_messages';

/** Stands for the content of a deleted message, which is no longer stored. */
const DELETED = 'deleted';

/**
 * Drops messages that are stored already. In direct chats and groups these have the same author, time and
 * content. The time alone is not enough, since two devices of one account may write in the same millisecond.
 * Files are compared by name and size only, since a message that is sent again may have new addresses and
 * keys.
 */
export async function dropDuplicates(
  convo: ConversationModel,
  arrivals: Arrival[],
): Promise<Arrival[]> {
  const isCommunity = convo.isOpenGroupV2();
  const unanswered = isCommunity ? await dropKnownPosts(convo, arrivals) : arrivals;
  const fresh = await completeUnansweredPosts(convo, unanswered);
  if (isCommunity) return fresh;
  const known = await findKnown(convo, fresh);
  return fresh.filter(({ model, message }) => {
    const place = getPlace(model);
    const content = describeContent(message);
    const contents = known.get(place) ?? new Set();
    const isKnown = contents.has(content) || contents.has(DELETED);
    if (isKnown) log.info('Received duplicate message. Dropping it.');
    known.set(place, contents.add(content));
    return !isKnown;
  });
}

/** Returns the contents of the stored messages, by author and time. */
async function findKnown(
  convo: ConversationModel,
  arrivals: Arrival[],
): Promise<Map<string, Set<string>>> {
  const known = new Map<string, Set<string>>();
  try {
    const stored = await StoredMessages.getMessagesBySenderAndSentAt(
      arrivals.map(({ model }) => ({
        source: model.get('source') ?? '',
        timestamp: model.getSentAt() ?? 0,
      })),
    );
    for (const message of stored ?? []) {
      if (message.getConversationId() !== convo.id) continue;
      const place = getPlace(message);
      const content = message.isMarkedAsDeleted() ? DELETED : describeContent(message.attributes);
      known.set(place, (known.get(place) ?? new Set()).add(content));
      const copy = arrivals.find(
        other => getPlace(other.model) === place && describeContent(other.message) === content,
      );
      if (copy) await completeUnansweredMessage(convo, message, copy);
    }
  } catch (error) {
    log.error('isSwarmMessageDuplicate error:', error);
  }
  return known;
}

const getPlace = (model: MessageModel) => `${model.get('source')} ${model.getSentAt()}`;

function describeContent({ body, attachments }: Pick<MessageAttributes, 'body' | 'attachments'>) {
  const files =
    attachments?.map(({ fileName, size }) => [replaceUnicodeV2(fileName ?? ''), size ?? 0]) ?? [];
  return JSON.stringify([cutToLimit(body ?? ''), files]);
}

/**
 * Drops posts that are stored already. A poll may return a post that was still waiting to be stored, or our
 * own before the server has confirmed it.
 */
async function dropKnownPosts(convo: ConversationModel, arrivals: Arrival[]): Promise<Arrival[]> {
  const getServerId = ({ model }: Arrival) => model.get('serverId') ?? 0;
  const posts = uniqBy(arrivals, getServerId);
  const known = await findStoredPosts(
    convo.id,
    posts.map(post => ({
      serverId: getServerId(post),
      serverTimestamp: post.model.get('serverTimestamp') ?? 0,
    })),
  );
  return posts.filter(post => !known.has(getServerId(post)));
}
