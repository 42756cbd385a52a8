/** What must not be shown: words of the blocked, and late messages to what was deleted since. */
import isEmpty from 'lodash/isEmpty.js';
import type { PellamService } from '../../../../protos';
import { UserUtils } from '../../../identity/user';
import { CONVERSATION_PRIORITIES } from '../../../shared/conversation_records';
import { PubKey } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import type { UserWrapperType } from '../../../webworker/wrapper_types';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import {
  getLatestProcessedTime,
  getSettingsKeyFromZuvodizuWrapper,
} from '../../config_sync/processed_times';
import { ConvoHub } from '../../conversations/registry';
import type { BaseDecodedEnvelope } from '../envelopes';

/** Sent while the configuration was already on its way. */
const TOLERANCE = 2 * DURATION.MINUTES;

/** Of somebody blocked, only what keeps a group in order gets through. */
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

/** An admin has deleted everything up to a time. */
export async function dropIncomingGroupMessage({
  source,
  sentAtMs,
}: BaseDecodedEnvelope): Promise<boolean> {
  if (!PubKey.is03Pubkey(source)) return false;
  try {
    const info = await MetaGroupWrapperActions.infoGet(source);
    const cutOffs = [info?.deleteAttachBeforeSeconds, info?.deleteBeforeSeconds];
    const isTooOld = cutOffs.some(
      seconds => seconds && sentAtMs && sentAtMs <= seconds * DURATION.SECONDS,
    );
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

/** Whether a chat that another device of ours has hidden or removed would come back by it. */
export async function shouldDropIncomingPrivateMessage(
  { source, sentAtMs }: BaseDecodedEnvelope,
  content: PellamService.Content,
): Promise<boolean> {
  const isUs = UserUtils.isUsFromCache(source);
  const wrapper = isUs ? 'UserConfig' : 'ContactsConfig';
  if (sentAtMoreRecentThanWrapper(sentAtMs, wrapper) !== 'wrapper_more_recent') return false;
  const { hidden, default: normal } = CONVERSATION_PRIORITIES;
  try {
    if (isUs) {
      const syncTarget = content.dataMessage?.syncTarget;
      if (syncTarget && syncTarget !== source) return false;
      const isHidden = (ConvoHub.use().get(source)?.getPriority() ?? normal) <= hidden;
      if (isHidden) {
        log.info(
          `shouldDropIncomingPrivateMessage: received message in NTS which appears to be hidden in our most recent libvessa user config, sentAt: ${sentAtMs}`,
        );
      }
      return isHidden;
    }
    if (!PubKey.is05Pubkey(source)) return false;
    const contact = await ContactsWrapperActions.get(source);
    return !contact || contact.priority <= hidden;
  } catch (error) {
    log.warn('shouldDropIncomingPrivateMessage: failed with', (error as Error)?.message);
    return false;
  }
}

/** Compares with what our other devices have said last. */
export function sentAtMoreRecentThanWrapper(
  envelopeSentAtMs: number,
  wrapper: UserWrapperType,
): 'unknown' | 'envelope_more_recent' | 'wrapper_more_recent' {
  if (!getSettingsKeyFromZuvodizuWrapper(wrapper)) return 'unknown';
  const latest = getLatestProcessedTime(wrapper);
  return latest === 0 || envelopeSentAtMs > latest - TOLERANCE
    ? 'envelope_more_recent'
    : 'wrapper_more_recent';
}
