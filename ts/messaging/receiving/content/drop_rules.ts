/**
 * Decides which messages to drop: those of blocked people, and those sent before the user or an admin deleted
 * the chat.
 */
import isEmpty from 'lodash/isEmpty.js';
import type { PellamService } from '../../../../protos';
import { UserUtils } from '../../../identity/user';
import { NetworkTime } from '../../../network/storage/network_time';
import { PubKey } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import type { UserWrapperType } from '../../../webworker/wrapper_types';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';
import {
  getLatestProcessedTime,
  getSettingsKeyFromZuvodizuWrapper,
} from '../../config_sync/processed_times';
import { getCleared } from '../../conversations/cleared_times';
import { ConvoHub } from '../../conversations/registry';
import { getCutOff } from '../../groups/cut_offs';
import type { BaseDecodedEnvelope } from '../envelopes';

/**
 * Messages of others that were sent up to this long before a chat was deleted are kept: the device that deleted
 * the chat may not have received them yet.
 */
const TOLERANCE = 5 * DURATION.SECONDS;

/**
 * After the user has cleared a group, older messages are dropped. But a message is kept if it reached the
 * network more than this long after the newest cleared one was sent: the user can't have seen it.
 */
const USUAL_DELAY = DURATION.MINUTES;

/**
 * Returns true if a message from a blocked person has to be dropped. Two kinds are kept: changes of a group that
 * are sent to the group, and a direct message that makes us an admin of a group.
 */
export function shouldDropBlockedUserMessage(
  { dataMessage }: PellamService.Content,
  source: string,
): boolean {
  const convo = source ? ConvoHub.use().get(source) : undefined;
  if (!convo || isEmpty(dataMessage)) return true;
  const groupUpdate = dataMessage?.groupUpdateMessage;
  if (convo.isPrivate()) return isEmpty(groupUpdate?.promoteMessage);
  return !convo.isClosedGroup() || convo.isBlocked() || isEmpty(groupUpdate);
}

/**
 * Returns true if the message was sent before we blocked its author. It is then still handled, since this
 * device may have been off when it arrived.
 */
export async function wasWrittenBeforeBlock(
  envelope: BaseDecodedEnvelope,
  { dataMessage, unsendRequest }: PellamService.Content,
): Promise<boolean> {
  const author = envelope.getAuthor();
  if (!PubKey.is05Pubkey(author) || !(dataMessage || unsendRequest)) return false;
  try {
    const { blockedAtSeconds } = await ContactsWrapperActions.getTimes(author);
    return envelope.getStoredTimeMs() < readPastTime(blockedAtSeconds);
  } catch (error) {
    log.warn(`wasWrittenBeforeBlock failed for ${ed25519Str(author)}`, error);
    return false;
  }
}

/**
 * Returns true if the message was sent before an admin cleared the group for everybody, or the user cleared
 * it.
 */
export async function dropIncomingGroupMessage(
  envelope: BaseDecodedEnvelope,
  content: PellamService.Content,
): Promise<boolean> {
  const { source } = envelope;
  if (!PubKey.is03Pubkey(source) || isMembershipAnswer(content)) return false;
  try {
    const sentAt = envelope.getOrderTimeMs();
    const isTooOld = sentAt > 0 && (sentAt <= (await getCutOff(source)) || wasCleared(envelope));
    if (isTooOld) {
      log.info(
        `Incoming message sent before the group ${ed25519Str(source)} deleteBeforeSeconds or deleteAttachBeforeSeconds. Dropping it.`,
      );
    }
    return isTooOld;
  } catch (error) {
    log.warn(`dropIncomingGroupMessage failed for group ${ed25519Str(source)}`, error);
    return false;
  }
}

/**
 * Returns true if the message says that a member has left the group or has answered an invitation. Admins
 * need it to update the list of members, even if the group was cleared after it was sent.
 */
function isMembershipAnswer({ dataMessage }: PellamService.Content): boolean {
  const { memberLeftMessage, inviteResponse } = dataMessage?.groupUpdateMessage ?? {};
  return Boolean(memberLeftMessage || inviteResponse);
}

function wasCleared(envelope: BaseDecodedEnvelope): boolean {
  const { ofOthers, ours } = getCleared(envelope.source);
  const newest = UserUtils.isUsFromCache(envelope.getAuthor()) ? ours : ofOthers;
  return envelope.getOrderTimeMs() <= newest && envelope.getStoredTimeMs() <= newest + USUAL_DELAY;
}

/** Returns true if the message would bring back a chat that another device of ours has deleted or hidden. */
export async function shouldDropIncomingPrivateMessage(
  envelope: BaseDecodedEnvelope,
  content: PellamService.Content,
): Promise<boolean> {
  const { source } = envelope;
  const target = (UserUtils.isUsFromCache(source) && content.dataMessage?.syncTarget) || source;
  const isNoteToSelf = UserUtils.isUsFromCache(target);
  // Keep other messages from our devices, such as deletions: they are not part of the note-to-self.
  if (isNoteToSelf && !content.dataMessage) return false;
  const storedAt = envelope.getStoredTimeMs();
  const wrapper = isNoteToSelf ? 'UserConfig' : 'ContactsConfig';
  const isCopy = target !== source && PubKey.is05Pubkey(target);
  if (!isCopy && isMoreRecentThanWrapper(storedAt, wrapper)) return false;
  try {
    if (isNoteToSelf) return isNoteToSelfHidden(target);
    // The copy of a message of ours may reach our swarm long after the message was written. So compare when it was
    // written.
    return await wasDeletedSince(target, isCopy ? envelope.getOrderTimeMs() : storedAt, isCopy);
  } catch (error) {
    log.warn('shouldDropIncomingPrivateMessage: failed with', (error as Error)?.message);
    return false;
  }
}

function isNoteToSelfHidden(ourId: string): boolean {
  const isHidden = Boolean(ConvoHub.use().get(ourId)?.isHidden());
  if (isHidden) {
    log.info(
      'shouldDropIncomingPrivateMessage: received message in NTS which appears to be hidden in our most recent libvessa user config',
    );
  }
  return isHidden;
}

/** Returns true if the chat was deleted or hidden after the network got the message. */
export async function wasDeletedSince(
  conversationId: string,
  storedAt: number,
  isOurs = false,
): Promise<boolean> {
  if (!PubKey.is05Pubkey(conversationId)) {
    const { ofOthers, ours } = getCleared(conversationId);
    return storedAt <= (isOurs ? ours : ofOthers);
  }
  const times = await ContactsWrapperActions.getTimes(conversationId);
  const deletedAt = Math.max(
    readPastTime(times.deletedAtSeconds),
    readPastTime(times.hiddenAtSeconds),
  );
  // Deletions are dated in whole seconds. We can't have written after one in the same second.
  return storedAt < deletedAt + (isOurs ? DURATION.SECONDS : -TOLERANCE);
}

/**
 * Converts a time from seconds to milliseconds. Returns 0 for a time in the future, which a device with a
 * wrong clock has written.
 */
export function readPastTime(seconds: number): number {
  const time = seconds * DURATION.SECONDS;
  return time > NetworkTime.now() ? 0 : time;
}

/**
 * Returns true if the message is newer than the latest configuration from our other devices. That
 * configuration can't show whether they have deleted the message.
 */
function isMoreRecentThanWrapper(storedAt: number, wrapper: UserWrapperType): boolean {
  if (!getSettingsKeyFromZuvodizuWrapper(wrapper)) return true;
  const latest = getLatestProcessedTime(wrapper);
  return latest === 0 || storedAt > latest - TOLERANCE;
}
