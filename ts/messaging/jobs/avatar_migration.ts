/**
 * Creates a copy without animation of each profile picture that an older version stored without such a copy.
 * Uses the stored picture and downloads nothing.
 */
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { readAttachmentData } from '../attachments/stored_files';
import { ConvoHub } from '../conversations/registry';
import {
  AvatarJob,
  type AvatarJobInput,
  readRemoteAvatar,
  storeDownloadedAvatar,
} from './avatar_job';
import { RunJobResult } from './job';
import { runners } from './runner';

class AvatarMigrateJob extends AvatarJob {
  constructor(input: AvatarJobInput) {
    super('AvatarMigrateJobType', input);
  }

  protected async run(): Promise<RunJobResult> {
    const { conversationId } = this.persistedData;
    const convo = ConvoHub.use().get(conversationId);
    const avatar = readRemoteAvatar(convo);
    const path = convo?.getAvatarInProfilePath();
    if (!convo?.isPrivate() || !avatar || !path) {
      log.warn('AvatarMigrateJob: no picture to convert for', ed25519Str(conversationId));
      return RunJobResult.Success;
    }
    try {
      await storeDownloadedAvatar(conversationId, avatar, await readAttachmentData(path));
      return RunJobResult.Success;
    } catch (error) {
      // Don't delete the picture: the error may be temporary, such as a full disk. The next start tries
      // again.
      log.warn(`failed to process avatar for ${ed25519Str(conversationId)}`, error);
      return RunJobResult.RetryJobIfPossible;
    }
  }
}

export const AvatarMigrate = {
  AvatarMigrateJob,
  async scheduleAllAvatarMigrateJobs(): Promise<void> {
    const convos = ConvoHub.use().getConversations();
    for (const convo of convos) {
      const hasStillCopy = convo.getFallbackAvatarInProfilePath();
      if (!convo.isPrivate() || !convo.getAvatarInProfilePath() || hasStillCopy) continue;
      const nextAttemptTimestamp = Date.now();
      const job = new AvatarMigrateJob({ conversationId: convo.id, nextAttemptTimestamp });
      await runners.avatarMigrateRunner.addJob(job);
    }
  },
};
