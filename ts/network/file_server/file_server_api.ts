/**
 * Requests to the file server. It stores encrypted files for a limited time, and knows the latest release.
 */
import { Storage } from '../../data/storage';
import {
  isReleaseChannel,
  type ReleaseChannel,
  STABLE_CHANNEL,
} from '../../shared/release_channels';
import { DURATION } from '../../util/constants';
import { readEnvironment } from '../../util/environment';
import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { signBlinded } from '../backend_server/blind_signed_headers';
import { networkTimings } from '../network_timings';
import { OnionSending } from '../onions/onion_send';
import { batchGlobalIsSuccess } from '../onions/server_answer';
import { startProgressTimeout } from '../progress_timeout';
import { type FileServerTarget, FS } from './file_servers';
import { buildFileUrl, type FileFromFileServerDetails } from './file_url';

const SHORT_TIMEOUT = 10 * DURATION.SECONDS;
const TTL_HEADER = 'X-FS-TTL';
/** The file server extends the expiry only of files whose id has this length. */
const RENEWABLE_ID_LENGTH = 44;

export const RELEASE_CHANNEL_ITEM = 'releaseChannel';

/** Uploads an encrypted file. Resolves to null if it could not be stored. */
export async function uploadFileToFsWithOnionV4(
  content: Uint8Array,
  ttlSeconds?: number,
  abortSignal?: AbortSignal,
): Promise<{ fileUrl: string; expiresMs: number } | null> {
  if (!content?.length) return null;
  const target = chooseTarget();
  const result = await OnionSending.sendBinaryViaOnionV4ToFileServer({
    target,
    endpoint: '/file',
    method: 'POST',
    bodyBinary: content,
    headers: ttlSeconds ? { [TTL_HEADER]: String(ttlSeconds) } : getDebugLifetime(),
    timeoutMs: networkTimings.fileTimeout,
    abortSignal,
  });
  const { id, expires } = readRecord(result);
  if (typeof id !== 'string' || !id || !Number.isFinite(expires)) return null;
  return { fileUrl: buildFileUrl(target, id), expiresMs: toMilliseconds(expires) };
}

/**
 * Uploads an encrypted profile picture. Resolves to null if it could not be stored. Gives up sooner than the
 * upload of other files, because the user waits for the result.
 */
export async function uploadPicture(content: Uint8Array) {
  const timeout = startProgressTimeout(networkTimings.pictureTimeout, content.length);
  try {
    return await uploadFileToFsWithOnionV4(content, undefined, timeout.signal);
  } finally {
    timeout.stop();
  }
}

/**
 * Downloads an encrypted file. Throws if the request fails. The error shows the caller whether the file no
 * longer exists or the server could not be reached.
 */
export async function downloadFileFromFileServer(
  fileToGet: FileFromFileServerDetails,
): Promise<Uint8Array<ArrayBuffer> | null> {
  const result = await OnionSending.getBinaryViaOnionV4FromFileServer({
    fileToGet,
    throwError: true,
    timeoutMs: networkTimings.fileTimeout,
  });
  if (!result) return null;
  if (!batchGlobalIsSuccess(result)) {
    log.warn(`download from fileserver failed with status ${result.status_code}`);
    return null;
  }
  if (!result.bodyBinary?.length) {
    log.warn('download from fileserver failed with status, empty content downloaded');
    return null;
  }
  return result.bodyBinary;
}

export async function extendFileExpiry(fileId: string, target: FileServerTarget) {
  if (fileId.length !== RENEWABLE_ID_LENGTH) {
    log.debug(`Cannot renew expiry of non deterministic fileId with length: "${fileId.length}"`);
    return null;
  }
  const result = await OnionSending.sendJsonViaOnionV4ToFileServer({
    target,
    endpoint: `/file/${fileId}/extend`,
    method: 'POST',
    stringifiedBody: null,
    headers: getDebugLifetime(),
    timeoutMs: SHORT_TIMEOUT,
  });
  const { expires, uploaded, size } = readRecord(result);
  if (!expires) return null;
  return {
    fileNewExpiryMs: toMilliseconds(expires),
    fileUploadedMs: toMilliseconds(uploaded),
    size: Number(size),
  };
}

/**
 * Returns the latest version in the given release channel, by default in the one that the user has chosen.
 */
export async function getLatestReleaseFromFileServer(
  ed25519SecretKey: Uint8Array,
  givenChannel?: ReleaseChannel,
): Promise<[version: string, channel: ReleaseChannel] | null> {
  const storedChannel = await readReleaseChannel();
  const channel = givenChannel ?? storedChannel;
  const query = new URLSearchParams({ platform: 'desktop', release_channel: channel });
  const path = `/vessa_version?${query}`;
  const method = 'GET';
  const result = await OnionSending.sendJsonViaOnionV4ToFileServer({
    target: 'DEFAULT',
    endpoint: path,
    method,
    stringifiedBody: null,
    headers: await signBlinded(ed25519SecretKey, { method, path, body: null }),
    timeoutMs: SHORT_TIMEOUT,
  });
  const { status_code, result: version } = readRecord(result);
  return status_code === 200 && version ? [version as string, channel] : null;
}

function chooseTarget(): FileServerTarget {
  if (FS.isTestFileServerConfigured) return 'TEST';
  return readEnvironment('VELTRO_FS') ? 'VELTRO' : 'DEFAULT';
}

function getDebugLifetime(): Record<string, string> {
  return getFeatureFlag('fsTTL30s') ? { [TTL_HEADER]: '30' } : {};
}

/** Returns the JSON body of an answer, or an empty record if the request has failed. */
function readRecord(
  result: { status_code: number; body: unknown } | null,
): Record<string, unknown> {
  return (batchGlobalIsSuccess(result) && (result?.body as Record<string, unknown> | null)) || {};
}

function toMilliseconds(seconds: unknown): number {
  return Math.floor(Number(seconds) * 1000);
}

async function readReleaseChannel(): Promise<ReleaseChannel> {
  const stored = Storage.get(RELEASE_CHANNEL_ITEM);
  if (isReleaseChannel(stored)) return stored;
  await Storage.put(RELEASE_CHANNEL_ITEM, STABLE_CHANNEL);
  return STABLE_CHANNEL;
}
