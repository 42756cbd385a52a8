/** Uploads the photo of our status, and then sends the status to our contacts. Continues after a restart. */
import { UserUtils } from '../../identity/user';
import { uploadFileToFsWithOnionV4 } from '../../network/file_server/file_server_api';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { deletePhoto, readPhoto, writePhoto } from '../statuses/photo_files';
import { fanOut } from '../statuses/send';
import { STATUS_TTL_MS, StatusStore } from '../statuses/store';
import { type JobInput, type JobRecord, makeJobRecord, RunJobResult } from './job';
import { STATUS_ATTEMPTS, StatusJob } from './status_job';

interface StatusPhoto {
  /** The time of the status. */
  ts: number;
  contentType: string;
  width: number;
  height: number;
}

/**
 * The record describes the photo but doesn't contain it. Each attempt takes the author and caption
 * from the stored status and the bytes from the photo's file.
 */
export class StatusPhotoJob extends StatusJob<JobRecord & StatusPhoto> {
  constructor(input: JobInput & StatusPhoto) {
    const { ts, contentType, width, height } = input;
    // Four attempts, with pauses of 5, 15 and 45 seconds between them, as `getPauseMs` gives for
    // `currentRetry` 1, 2 and 3.
    const constants = { jobType: 'StatusPhotoJobType', ...STATUS_ATTEMPTS };
    super(makeJobRecord(input, { ts, contentType, width, height }, constants));
  }

  getJobTimeoutMs = () => 5 * DURATION.MINUTES;

  protected async run(): Promise<RunJobResult> {
    const { ts, contentType, width, height } = this.persistedData;
    const status = StatusStore.all().find(row => row.mine && row.ts === ts);
    // The status was deleted.
    if (!status) return RunJobResult.Success;
    // A status whose age is exactly `STATUS_TTL_MS` already counts as expired, so nothing is
    // uploaded for it.
    if (readExpiryClock() - ts >= STATUS_TTL_MS) return RunJobResult.PermanentFailure;
    const photo = await readPhoto(status.author, ts);
    const { encryptedData, encryptionKey } = await MultiEncryptWrapperActions.attachmentEncrypt({
      allowLarge: false,
      seed: await UserUtils.getUserEd25519Seed(),
      data: photo,
      domain: 'attachment',
    });
    const ttlSeconds = STATUS_TTL_MS / DURATION.SECONDS;
    const uploaded = await uploadFileToFsWithOnionV4(encryptedData, ttlSeconds);
    // Neither the stored status nor its file has changed yet, so the next attempt can start from
    // the beginning with the same `ts`.
    if (!uploaded) return RunJobResult.RetryJobIfPossible;
    // `size` is the length of the photo before encryption.
    const fileAttachment = {
      cdnKey: uploaded.fileUrl,
      contentType,
      key: encryptionKey,
      size: photo.length,
      width,
      height,
      ...(status.caption && { caption: status.caption }),
    };
    // Contacts see a status for a day from its time. The upload may have taken hours, so set the time now.
    const sentTs = NetworkTime.now();
    // The copy is written before the status gets its new time, so the status doesn't refer to a
    // file that is still missing. If the time can't be changed, the copy is deleted and nothing is
    // sent.
    const file = await writePhoto(status.author, sentTs, photo);
    if (StatusStore.changeTime(ts, sentTs, file)) {
      await fanOut({ allowsReplies: false, fileAttachment }, sentTs);
    } else await deletePhoto(status.author, sentTs);
    return RunJobResult.Success;
  }
}
