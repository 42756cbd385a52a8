/**
 * Files on the file server expire after two weeks. Extends the expiry of our picture, or uploads it again.
 */

import isEqual from 'lodash/isEqual.js';
import { UserUtils } from '../../identity/user';
import { extendFileExpiry } from '../../network/file_server/file_server_api';
import { FS } from '../../network/file_server/file_servers';
import { fileServerUrlToFileId } from '../../network/file_server/file_url';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION, DURATION_SECONDS } from '../../util/constants';
import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { fromHexToArray } from '../../util/string';
import { ImageProcessor } from '../../webworker/image_worker';
import {
  getCachedUserConfig,
  UserConfigWrapperActions,
} from '../../webworker/wrappers/user_config';
import { readAttachmentData } from '../attachments/stored_files';
import { maxAvatarDetails } from '../attachments/thumbnails';
import { ConvoHub } from '../conversations/registry';
import { uploadAndSetOurAvatarShared } from '../profiles/our_avatar';
import { AvatarJob, type AvatarJobInput, type RemoteAvatar, readRemoteAvatar } from './avatar_job';
import { RunJobResult } from './job';
import { runners } from './runner';

const FIRST_DELAY = 30 * DURATION.SECONDS;

/**
 * If our profile has not changed for this time, the file server is asked to keep our picture for longer. The
 * time starts again after that.
 */
const RENEWED_AFTER = 2 * DURATION_SECONDS.HOURS;
/** If the file server refuses to keep the picture for longer, we upload it again once it is this old. */
const UPLOADED_AFTER = 12 * DURATION_SECONDS.DAYS;
/**
 * In seconds. Replaces both times while the debug flag `fsTTL30s` is set, which makes files expire after 30
 * seconds.
 */
const DEBUG_DELAY = 10;

class AvatarReuploadJob extends AvatarJob {
  constructor(input: AvatarJobInput) {
    super('AvatarReuploadJobType', input);
  }

  /**
   * Adds the job even if another one is waiting. That does no harm, because a job does nothing if our picture
   * was renewed recently.
   */
  override addJobCheck() {
    return null;
  }

  override getLongestDelayMs(): number {
    return FIRST_DELAY;
  }

  protected async run(): Promise<RunJobResult> {
    const { conversationId } = this.persistedData;
    const convo = ConvoHub.use().get(conversationId);
    if (!convo || !UserUtils.isUsFromCache(conversationId)) {
      log.warn('[avatarReupload] did not find corresponding conversation, or not us');
      return RunJobResult.PermanentFailure;
    }
    const avatar = readRemoteAvatar(convo);
    const path = convo.getAvatarInProfilePath();
    if (!path || !avatar || !fileServerUrlToFileId(avatar.avatarPointer).fileId) {
      return RunJobResult.Success;
    }
    try {
      await keepAvatar(avatar, await readAttachmentData(path));
      return RunJobResult.Success;
    } catch (error) {
      log.warn('[avatarReupload] failed with', (error as Error).message);
      return RunJobResult.RetryJobIfPossible;
    }
  }
}

export const AvatarReupload = {
  AvatarReuploadJob,
  async addAvatarReuploadJob(): Promise<void> {
    const conversationId = UserUtils.getOurPubKeyStrFromCache();
    const nextAttemptTimestamp = Date.now() + FIRST_DELAY;
    const job = new AvatarReuploadJob({ conversationId, nextAttemptTimestamp });
    await runners.avatarReuploadRunner.addJob(job);
  },
};

async function keepAvatar(avatar: RemoteAvatar, picture: Uint8Array): Promise<void> {
  const metadata = await ImageProcessor.imageMetadata(picture);
  if (!metadata) throw new Error('our picture cannot be read');
  const { profileUpdatedSeconds } = getCachedUserConfig();
  const isFinal = Math.max(metadata.width, metadata.height) <= maxAvatarDetails.maxSidePlanReupload;
  if (profileUpdatedSeconds !== 0 && isFinal) {
    const age = NetworkTime.nowSeconds() - profileUpdatedSeconds;
    if (age <= getThreshold(RENEWED_AFTER) || (await renew(avatar))) return;
    if (age <= getThreshold(UPLOADED_AFTER)) return;
  }
  const context = 'reuploadAvatar';
  const uploaded = await uploadAndSetOurAvatarShared({ decryptedAvatarData: picture, context });
  if (!uploaded?.avatarPointer) {
    throw new Error('details.avatarPointer is not valid after uploadAndSetOurAvatarShared');
  }
}

function getThreshold(usual: number): number {
  return getFeatureFlag('fsTTL30s') ? DEBUG_DELAY : usual;
}

async function renew(avatar: RemoteAvatar): Promise<boolean> {
  const { avatarPointer: url, profileKey } = avatar;
  const { fileId } = fileServerUrlToFileId(url);
  if (!(await extendFileExpiry(fileId, FS.fileUrlToFileTarget(url)))) return false;
  // If the user has chosen another picture during the request, keep that picture.
  const convo = ConvoHub.use().get(UserUtils.getOurPubKeyStrFromCache());
  if (isEqual(readRemoteAvatar(convo), avatar)) {
    await UserConfigWrapperActions.setReuploadProfilePic({ key: fromHexToArray(profileKey), url });
  }
  return true;
}
