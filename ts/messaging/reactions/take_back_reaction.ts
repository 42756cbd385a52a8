import { PellamService } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { NetworkTime } from '../../network/storage/network_time';
import { longOrNumberToNumber } from '../../util/long_or_number_to_number';
import { uuidV4 } from '../../util/uuid';
import { type RawMessage, readContent } from '../sending/content/raw_message';
import { VisibleMessage } from '../sending/content/visible_messages';
import { Reactions } from './reactions';

const { REACT, REMOVE } = PellamService.DataMessage.Reaction.Action;

/**
 * Undoes a reaction that could not be sent. Returns a message that undoes it on our other devices, too. In
 * groups none is needed, because all devices receive the group's messages.
 */
export async function takeBackReaction(message: RawMessage): Promise<VisibleMessage | undefined> {
  const { device: conversationId } = message;
  const given = readContent(message).dataMessage?.reaction;
  const us = UserUtils.getOurPubKeyStrFromCache();
  if (!given || conversationId === us) return undefined;
  const reaction = {
    id: longOrNumberToNumber(given.id ?? 0),
    author: given.author ?? '',
    emoji: given.emoji ?? '',
    action: given.action === REMOVE ? REACT : REMOVE,
  };
  await Reactions.handleMessageReaction({ reaction, sender: us, conversationId });
  if (!conversationId.startsWith('05')) return undefined;
  return new VisibleMessage({
    reaction,
    syncTarget: conversationId,
    createAtNetworkTimestamp: NetworkTime.now(),
    dbMessageIdentifier: uuidV4(),
  });
}
