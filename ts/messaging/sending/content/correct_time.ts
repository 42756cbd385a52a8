import { PellamService } from '../../../../protos';
import { UserUtils } from '../../../identity/user';
import { NetworkTime } from '../../../network/storage/network_time';
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { getCutOff } from '../../groups/cut_offs';
import { checkIsNotDeleted } from '../queue/sending_rules';
import type { RawMessage } from './raw_message';

/**
 * If our clock was wrong by less than this, the message keeps its time: the clocks of the nodes differ by
 * about as much.
 */
const TOLERANCE = 30 * DURATION.SECONDS;

/**
 * Returns a copy with the correct time if our clock has been corrected since the message was written;
 * otherwise the same object.
 */
export function correctTime(message: RawMessage): RawMessage {
  const error = message.clock ? NetworkTime.getErrorOf(message.clock) : 0;
  const isRight = Math.abs(error) < TOLERANCE;
  return isRight ? message : changeTime(message, message.networkTimestampCreated - error);
}

/**
 * Changes the time of a group message to the current time if members would drop the message as an old one.
 * They do so if an admin has cleared the group since it was written, or if we were removed and invited again.
 * Throws if the message was deleted here.
 */
export async function dateAfterCutOff(
  message: RawMessage,
  { mayHaveArrived }: { mayHaveArrived: boolean },
): Promise<RawMessage> {
  const { device, networkTimestampCreated } = message;
  if (!PubKey.is03Pubkey(device)) return message;
  // After a new invitation, a message that may have arrived keeps its time, so that members recognise the
  // copy.
  const invitedAt = mayHaveArrived ? 0 : await getInvitedAt(device);
  const isNewer = networkTimestampCreated > Math.max(await getCutOff(device), invitedAt);
  if (isNewer) return message;
  // The user may have cleared the group on this device in the meantime.
  await checkIsNotDeleted(message);
  return changeTime(message, NetworkTime.now());
}

/** Returns the time, in milliseconds, of our last invitation to the group. */
async function getInvitedAt(groupPk: GroupPubkeyType): Promise<number> {
  const us = await MetaGroupWrapperActions.memberGet(groupPk, UserUtils.getOurPubKeyStrFromCache());
  return (us?.invitedAtSeconds ?? 0) * DURATION.SECONDS;
}

/**
 * Returns a copy of the message with this time. Returns group updates unchanged, because their signatures
 * include the time.
 */
export function changeTime<Message extends RawMessage>(
  message: Message,
  networkTimestampCreated: number,
): Message {
  const content = PellamService.Content.decode(message.plainTextBuffer);
  if (content.dataMessage?.groupUpdateMessage) return message;
  content.sigTimestamp = networkTimestampCreated;
  const plainTextBuffer = PellamService.Content.encode(content).finish();
  const clock = NetworkTime.readClock();
  return { ...message, clock, networkTimestampCreated, plainTextBuffer };
}
