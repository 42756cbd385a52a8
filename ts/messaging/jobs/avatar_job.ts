import isEqual from 'lodash/isEqual.js';
import { UserUtils } from '../../identity/user';
import { DURATION } from '../../util/constants';
import { processAvatarData, storeAvatar } from '../attachments/avatar_image';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { VessaProfileSetAvatarDownloadedAny } from '../profiles/profile_changes';
import {
  type AddJobCheck,
  type JobInput,
  type JobRecord,
  makeJobRecord,
  PersistedJob,
} from './job';

const PAUSE = 10 * DURATION.SECONDS;

export interface AvatarJobRecord extends JobRecord {
  conversationId: string;
}

export type AvatarJobInput = JobInput & { conversationId: string };

/** A job for the picture of one conversation. It uses the picture that the conversation has when it runs. */
export abstract class AvatarJob extends PersistedJob<AvatarJobRecord> {
  constructor(jobType: string, input: AvatarJobInput, maxAttempts = 3) {
    const { conversationId } = input;
    const constants = { jobType, delayBetweenRetries: PAUSE, maxAttempts, firstDelay: PAUSE };
    super(makeJobRecord(input, { conversationId }, constants));
  }

  addJobCheck(waiting: AvatarJobRecord[]): AddJobCheck {
    const { conversationId } = this.persistedData;
    const isWaiting = waiting.some(other => other.conversationId === conversationId);
    return isWaiting ? 'skipAddSameJobPresent' : null;
  }

  getJobTimeoutMs = () => PAUSE;
}

/** The URL of a picture on the file server, and the key that decrypts it. */
export interface RemoteAvatar {
  avatarPointer: string;
  /** In hex. */
  profileKey: string;
}

/** Returns the URL and the key of the conversation's picture, or undefined if one of them is missing. */
export function readRemoteAvatar(convo: ConversationModel | undefined): RemoteAvatar | undefined {
  const avatarPointer = convo?.getAvatarPointer();
  const profileKey = convo?.getProfileKeyHex();
  return avatarPointer && profileKey ? { avatarPointer, profileKey } : undefined;
}

/** Stores the picture and a copy without animation, unless the conversation has another picture by now. */
export async function storeDownloadedAvatar(
  conversationId: string,
  avatar: RemoteAvatar,
  picture: Uint8Array,
): Promise<void> {
  const isOurs = UserUtils.isUsFromCache(conversationId);
  const paths = await storeAvatar(await processAvatarData(picture, isOurs, true));
  const convo = ConvoHub.use().get(conversationId);
  if (!convo || !isEqual(readRemoteAvatar(convo), avatar)) return;
  const change = { convo, displayName: null, ...paths, ...avatar };
  await new VessaProfileSetAvatarDownloadedAny(change).applyChangesIfNeeded();
}
