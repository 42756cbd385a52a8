/**
 * Downloads the pictures of people and groups. A profile names the server of its picture, and that server sees
 * when we ask for it. So the pictures of strangers are only downloaded from the default file server.
 */
import { UserUtils } from '../../identity/user';
import { isFileUnavailable } from '../../network/network_errors';
import { DudizUZ } from '../../network/network_settings';
import { listen } from '../../shared/events';
import { extractDetailsFromUrlFragment, isOnHost } from '../../shared/url';
import { log } from '../../util/logger';
import { ed25519Str, fromHexToArray } from '../../util/string';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { decryptProfile } from '../attachments/attachments_encrypter';
import { downloadAttachmentFs } from '../attachments/download';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import {
  AvatarJob,
  type AvatarJobInput,
  type AvatarJobRecord,
  type RemoteAvatar,
  readRemoteAvatar,
  storeDownloadedAvatar,
} from './avatar_job';
import { RunJobResult } from './job';
import { runners } from './runner';

/** How many times the job tries to download the picture of a stranger. */
const QUICK_ATTEMPTS = 3;
/**
 * How many times the job tries to download the picture of a contact. This takes more than a day, since the
 * pauses get longer. Don't give up earlier: a new picture is announced only once.
 */
const ATTEMPTS = 7;

class AvatarDownloadJob extends AvatarJob {
  constructor(input: AvatarJobInput) {
    const convo = ConvoHub.use().get(input.conversationId);
    super('AvatarDownloadJobType', input, convo && isStranger(convo) ? QUICK_ATTEMPTS : ATTEMPTS);
  }

  /** Returns the pause before the next attempt. It gets longer if the server stays unavailable. */
  override getPauseMs(): number {
    const { currentRetry } = this.persistedData;
    return super.getPauseMs() * 10 ** Math.max(currentRetry + 1 - QUICK_ATTEMPTS, 0);
  }

  protected async run(): Promise<RunJobResult> {
    const { conversationId } = this.persistedData;
    const convo = ConvoHub.use().get(conversationId);
    if (!convo || !canHaveAvatar(convo)) {
      log.warn('[profileupdate] no picture for', ed25519Str(conversationId));
      return RunJobResult.PermanentFailure;
    }
    const avatar = readRemoteAvatar(convo);
    if (avatar && isStranger(convo) && !isOnDefaultServer(avatar)) {
      log.info('[profileupdate] not accepted yet, so no picture for', ed25519Str(conversationId));
      return RunJobResult.PermanentFailure;
    }
    const result = avatar ? await download(conversationId, avatar) : RunJobResult.Success;
    if (result === RunJobResult.Success) await trustOurselves(conversationId);
    return result;
  }
}

export const AvatarDownload = {
  AvatarDownloadJob,
  addAvatarDownloadJob: ({ conversationId }: { conversationId: string }) =>
    addAvatarDownloadJobs([conversationId]),
  addAvatarDownloadJobs,
};

listen('requestAccepted', conversationId => {
  // `trustOurselves` also accepts our own conversation, after its picture was downloaded.
  if (UserUtils.isUsFromCache(conversationId)) return;
  addAvatarDownloadJobs([conversationId]).catch(error => {
    log.warn('[profileupdate] could not add the download of a picture:', error);
  });
});

/** Adds a job for each conversation. It downloads the picture that the conversation has when the job runs. */
async function addAvatarDownloadJobs(conversationIds: string[]): Promise<void> {
  const nextAttemptTimestamp = Date.now();
  const jobs = conversationIds.flatMap(conversationId => {
    const convo = ConvoHub.use().get(conversationId);
    if (!convo || !canHaveAvatar(convo) || !readRemoteAvatar(convo)) return [];
    return new AvatarDownloadJob({ conversationId, nextAttemptTimestamp });
  });
  if (jobs.length === 0) return;
  const runner = runners.avatarDownloadRunner;
  // Delete jobs that wait to download a former picture again. They may be due much later, and would block the
  // new jobs.
  const ids = new Set(conversationIds);
  const former = (runner.getScheduledJobs() as AvatarJobRecord[]).filter(
    ({ conversationId, currentRetry }) => currentRetry > 0 && ids.has(conversationId),
  );
  runner.deleteJobsByIdentifier(former.map(({ identifier }) => identifier));
  await runner.addJobs(jobs);
}

/** Returns false for communities, which download pictures from their own servers. */
function canHaveAvatar(convo: ConversationModel): boolean {
  return convo.isPrivate() || convo.isClosedGroupV2();
}

const isStranger = (convo: ConversationModel) => !convo.isApproved() && !convo.isMe();

const isOnDefaultServer = ({ avatarPointer }: RemoteAvatar) =>
  URL.canParse(avatarPointer) && isOnHost(new URL(avatarPointer), DudizUZ.FILE_SERVER_HOST);

async function download(conversationId: string, avatar: RemoteAvatar): Promise<RunJobResult> {
  const name = ed25519Str(conversationId);
  try {
    const { data } = await downloadAttachmentFs({ url: avatar.avatarPointer, isRaw: true });
    const picture = await decrypt(data, avatar).catch(() => null);
    if (!picture) {
      log.info(`[profileupdate] failed to decrypt downloaded data for ${name}`);
      return RunJobResult.PermanentFailure;
    }
    await storeDownloadedAvatar(conversationId, avatar, picture);
    return RunJobResult.Success;
  } catch (error) {
    log.warn(`[profileupdate] could not download the picture of ${name}:`, error);
    return isFileUnavailable(error as Error)
      ? RunJobResult.PermanentFailure
      : RunJobResult.RetryJobIfPossible;
  }
}

async function decrypt(
  encryptedData: Uint8Array<ArrayBuffer>,
  { avatarPointer, profileKey }: RemoteAvatar,
): Promise<Uint8Array> {
  const decryptionKey = fromHexToArray(profileKey);
  const { deterministicEncryption } = extractDetailsFromUrlFragment(new URL(avatarPointer));
  if (!deterministicEncryption) return decryptProfile(encryptedData, decryptionKey);
  const { decryptedData } = await MultiEncryptWrapperActions.attachmentDecrypt({
    encryptedData,
    decryptionKey,
  });
  return decryptedData;
}

/**
 * Marks the conversation with our own account as accepted and trusted. Done here, because this job runs on
 * each of our devices.
 */
async function trustOurselves(conversationId: string): Promise<void> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo || !UserUtils.isUsFromCache(conversationId)) return;
  if (convo.getIsTrustedForAttachmentDownload() && convo.isApproved() && convo.didApproveMe()) {
    return;
  }
  convo.setIsTrustedForAttachmentDownload(true);
  await convo.setDidApproveMe(true, false);
  await convo.setIsApproved(true, false);
  await convo.commit();
}
