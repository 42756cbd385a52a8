/** Uploads the photo of our status, and then sends the status to our contacts. Continues after a restart. */
import { UserUtils } from '../../identity/user';
import { uploadFileToFsWithOnionV4 } from '../../network/file_server/file_server_api';
import { DURATION } from '../../util/constants';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { readPhoto } from '../statuses/photo_files';
import { fanOut } from '../statuses/send';
import { STATUS_TTL_MS, StatusStore } from '../statuses/store';
import { type JobInput, type JobRecord, makeJobRecord, PersistedJob, RunJobResult } from './job';

const FIRST_PAUSE = 5 * DURATION.SECONDS;
const LONGEST_PAUSE = 15 * DURATION.MINUTES;
/** The upload is tried until the status expires. This many attempts are enough for that. */
const ATTEMPTS = STATUS_TTL_MS / LONGEST_PAUSE + 10;

interface StatusPhoto {
  /** The time of the status. */
  ts: number;
  contentType: string;
  width: number;
  height: number;
}

export class StatusPhotoJob extends PersistedJob<JobRecord & StatusPhoto> {
  constructor(input: JobInput & StatusPhoto) {
    const { ts, contentType, width, height } = input;
    const constants = {
      jobType: 'StatusPhotoJobType',
      delayBetweenRetries: FIRST_PAUSE,
      maxAttempts: ATTEMPTS,
    };
    super(makeJobRecord(input, { ts, contentType, width, height }, constants));
  }

  addJobCheck = () => null;

  override getPauseMs(): number {
    return Math.min(LONGEST_PAUSE, FIRST_PAUSE * 3 ** (this.persistedData.currentRetry - 1));
  }

  getJobTimeoutMs = () => 5 * DURATION.MINUTES;

  protected async run(): Promise<RunJobResult> {
    const { ts, contentType, width, height } = this.persistedData;
    const status = StatusStore.all().find(row => row.mine && row.ts === ts);
    // The status was deleted or has expired.
    if (!status) return RunJobResult.Success;
    const photo = await readPhoto(status.author, ts);
    const { encryptedData, encryptionKey } = await MultiEncryptWrapperActions.attachmentEncrypt({
      allowLarge: false,
      seed: await UserUtils.getUserEd25519Seed(),
      data: photo,
      domain: 'attachment',
    });
    const ttlSeconds = STATUS_TTL_MS / DURATION.SECONDS;
    const uploaded = await uploadFileToFsWithOnionV4(encryptedData, ttlSeconds);
    if (!uploaded) return RunJobResult.RetryJobIfPossible;
    const fileAttachment = {
      cdnKey: uploaded.fileUrl,
      contentType,
      key: encryptionKey,
      size: photo.length,
      width,
      height,
      ...(status.caption && { caption: status.caption }),
    };
    await fanOut({ allowsReplies: false, fileAttachment }, ts);
    return RunJobResult.Success;
  }
}
