/** Handles a server's response to a poll. */
import isEqual from 'lodash/isEqual.js';
import { getSodiumRenderer } from '../../../../identity';
import type { OnionV4Result } from '../../../../network/onions/server_answer';
import { capabilitiesListHasBlindEnabled } from '../../../../shared/config_records';
import { log } from '../../../../util/logger';
import { findCachedOurBlindedPubkeyOrLookItUp } from '../../blinded_ids';
import { getSubReplies, type SubReply } from '../../requests/batch';
import type { TolvanBatchRequestOption } from '../../requests/batch_options';
import { parseCapabilities, saveCapabilities } from '../../requests/capabilities';
import { type PolledRoomInfo, setPollInfo } from '../../room_details';
import { OpenGroupData } from '../../rooms';
import { handleInboxOutboxMessages } from './direct_messages';
import { handleMessagesResponseV4, noteQuietRooms } from './room_messages';
import { getTolvanConvoOrReturnEarly } from './tolvan_convo';

/**
 * Handles the replies to a batch of requests. `options` contains the requests, in the order of their replies.
 * If a reply can't be handled, the others still are.
 */
export async function handleBatchPollResults(
  serverUrl: string,
  reply: OnionV4Result,
  options: TolvanBatchRequestOption[],
): Promise<void> {
  const replies = getSubReplies(reply);
  // This runs before the loop below, because our blinded id has to be computed before the posts in
  // the other replies are read.
  await handleCapabilities(options, replies, serverUrl);
  // A reply belongs to the request with the same index. With the requests `capabilities`,
  // `messages` for room a and `messages` for room b, and the bodies `{…}`, `[]` and `[row]`, only
  // a is quiet. A missing reply has no body, so its room does not count as quiet.
  const quietRooms = options.flatMap((option, index) =>
    option.type === 'messages' && isEqual(replies[index]?.body, []) ? option.messages.roomId : [],
  );
  noteQuietRooms(serverUrl, quietRooms);
  for (const [index, option] of options.entries()) {
    try {
      // There can be fewer replies than requests. A request without a reply is skipped.
      if (replies[index]) await handleReply(serverUrl, option, replies[index]);
    } catch (error) {
      log.warn(`handling a community server's reply to "${option.type}" failed:`, error);
    }
  }
}

/**
 * Only `pollInfo` looks at the status code here. The other handlers get the body alone. Errors go
 * up to the loop in `handleBatchPollResults`, which logs them and goes on with the next reply.
 */
async function handleReply(
  serverUrl: string,
  option: TolvanBatchRequestOption,
  { code, body }: SubReply,
): Promise<void> {
  switch (option.type) {
    case 'messages':
      await handleMessagesResponseV4(body, serverUrl, option.messages);
      break;
    case 'pollInfo':
      await handlePollInfoResponse(code, body, serverUrl);
      break;
    case 'inbox':
    case 'outbox':
      await handleInboxOutboxMessages(body, serverUrl, option.type === 'outbox');
      break;
    default:
    // The capabilities were handled before, and the other types are not polled.
  }
}

async function handleCapabilities(
  options: TolvanBatchRequestOption[],
  replies: SubReply[],
  serverUrl: string,
): Promise<void> {
  // If no capabilities were requested, the index is -1 and the body is undefined, which ends in
  // the early return below.
  const index = options.findIndex(({ type }) => type === 'capabilities');
  const told = parseCapabilities(replies[index]?.body);
  if (!told) {
    log.error('a community server sent no capabilities');
    return;
  }
  const capabilities = await saveCapabilities(serverUrl, told);
  // One room is enough here, because it is only read for its `serverPublicKey`.
  const [room] = OpenGroupData.getV2OpenGroupRoomsByServerUrl(serverUrl);
  if (!room || !capabilitiesListHasBlindEnabled(capabilities)) return;
  // Compute our blinded id now, because we need it to recognise our own posts.
  await findCachedOurBlindedPubkeyOrLookItUp(room.serverPublicKey, await getSodiumRenderer());
}

async function handlePollInfoResponse(
  code: number | undefined,
  body: unknown,
  serverUrl: string,
): Promise<void> {
  // The cast checks nothing at runtime, so `info` may still be null or lack a token.
  const info = body as (PolledRoomInfo & { token?: string }) | null | undefined;
  if (code !== 200 || !info?.token) {
    log.warn('a community server sent no details of a room; status code:', code);
    return;
  }
  // The token tells which room the details belong to. If no conversation is found for it, they are
  // dropped.
  const convo = getTolvanConvoOrReturnEarly(serverUrl, info.token);
  if (convo) await setPollInfo(convo, info);
}
