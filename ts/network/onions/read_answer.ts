/**
 * Reads the guard's answer. Its HTTP status tells whether the path works. Its encrypted body is the answer of
 * the destination.
 */
import { log } from '../../util/logger';
import { AbortError } from '../../util/retry';
import { ed25519Str } from '../../util/string';
import { callUtilsWorker } from '../../webworker/call_utils_worker';
import { NodeFetchErrorCode } from '../insecure_node_fetch';
import {
  AnswerTooLongError,
  NEXT_NODE_NOT_FOUND_PREFIX,
  STATUS_NO_STATUS,
} from '../network_errors';
import type { Snode } from '../nodes/snode';
import type { HttpAnswer } from '../page_http';
import {
  type AskedNode,
  countUselessAnswer,
  processOnionRequestErrorAtDestination,
  processOnionRequestErrorOnPath,
} from './answer_checks';
import { restoreTrustInPath } from './failure_counts';
import { OnionPaths } from './onion_path';

type Bytes = Uint8Array<ArrayBuffer>;

interface PathResponse extends AskedNode {
  /** Undefined if the first node of the path did not answer. */
  response?: HttpAnswer;
  symmetricKey?: Bytes;
  nodePath: Snode[];
  abortSignal?: AbortSignal;
}

export interface SnodeReply {
  status: number;
  body: string;
}

export interface ServerReply {
  /** The server's decrypted answer, including its HTTP status. */
  bodyBinary: Bytes;
}

export async function processOnionResponse(
  answer: PathResponse & { allow401s?: boolean },
): Promise<SnodeReply> {
  const { response, symmetricKey, abortSignal } = answer;
  throwIfAborted(abortSignal);
  const text = await readText(response);
  const statusCode = response?.status ?? STATUS_NO_STATUS;
  await processOnionRequestErrorOnPath({ ...answer, statusCode, body: text });
  const plaintext = await openOrBlame(answer, async () => {
    if (!text) throw new Error('Target node return empty ciphertext');
    return (await decodeOrThrow(symmetricKey, text)).plaintext;
  });
  const reply = JSON.parse(plaintext, warnAboutLargeNumber);
  const status = reply.status_code || reply.status;
  const body = String(reply.body ?? '');
  await processOnionRequestErrorAtDestination({ ...answer, statusCode: status, body });
  return { status, body };
}

export async function processOnionResponseV4(
  answer: PathResponse & { isKnownServer: boolean },
): Promise<ServerReply> {
  const { response, symmetricKey, nodePath, abortSignal, isKnownServer } = answer;
  throwIfAborted(abortSignal);
  if (!response || !symmetricKey) {
    const guardKey = nodePath[0].pubkey_ed25519;
    const message = `No symmetric key to decode response, probably a time out on the onion request itself with guardNode: ${ed25519Str(guardKey)}`;
    log.warn(message);
    await OnionPaths.incrementBadPathCountOrDrop(guardKey, message);
    throw new Error(message);
  }
  const bytes = await response.bytes().catch(error => {
    throw error instanceof AnswerTooLongError ? new AbortError(error) : error;
  });
  const body = response.status === 200 ? '' : decodeText(bytes);
  // The path's last node can't reach the server. Don't retry if the server isn't one of ours, because the
  // user may have mistyped its address.
  if (
    !isKnownServer &&
    response.status === 502 &&
    response.statusText === 'Bad Gateway' &&
    !body.startsWith(NEXT_NODE_NOT_FOUND_PREFIX)
  ) {
    throw new AbortError(NodeFetchErrorCode.ENETUNREACH);
  }
  await processOnionRequestErrorOnPath({ ...answer, statusCode: response.status, body });
  const bodyBinary = await openOrBlame(answer, () =>
    callUtilsWorker('DecryptAESGCM', symmetricKey, bytes),
  );
  return { bodyBinary };
}

/** Decrypts an answer. `ciphertext` is base64 text, or a JSON record with that text as `result`. */
export async function decodeOnionResult(symmetricKey: Bytes, ciphertext: string) {
  const ciphertextBuffer = await callUtilsWorker(
    'fromBase64ToArrayBuffer',
    unwrapResult(ciphertext),
  );
  const plaintextBuffer = await callUtilsWorker('DecryptAESGCM', symmetricKey, ciphertextBuffer);
  return {
    ciphertextBuffer,
    plaintext: new TextDecoder().decode(plaintextBuffer),
    plaintextBuffer,
  };
}

/**
 * Runs `open`, which decrypts an answer. If that fails, counts it against the path, since the answer is not
 * from the destination.
 */
async function openOrBlame<T>({ nodePath }: PathResponse, open: () => Promise<T>): Promise<T> {
  const guardKey = nodePath[0].pubkey_ed25519;
  try {
    const opened = await open();
    restoreTrustInPath(guardKey);
    return opened;
  } catch (error) {
    await countUselessAnswer(guardKey);
    throw error;
  }
}

async function decodeOrThrow(symmetricKey: Bytes | undefined, text: string) {
  try {
    if (!symmetricKey) throw new Error('no decryption key');
    return await decodeOnionResult(symmetricKey, text);
  } catch (error) {
    log.error('could not decode the answer of an onion request:', (error as Error).message);
    throw new Error('Ciphertext decode error');
  }
}

function unwrapResult(text: string): string {
  try {
    return JSON.parse(text).result;
  } catch {
    return text;
  }
}

async function readText(response: HttpAnswer | undefined): Promise<string> {
  try {
    return (await response?.text()) ?? '';
  } catch (error) {
    log.warn('could not read the answer of an onion request:', (error as Error).message);
    return '';
  }
}

function decodeText(bytes: Bytes): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return '';
  }
}

function throwIfAborted(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new AbortError('Request got aborted');
}

function warnAboutLargeNumber(key: string, value: unknown): unknown {
  if (typeof value === 'number' && value > Number.MAX_SAFE_INTEGER) {
    log.warn(`an onion reply contains a number too large to be exact: ${key}`);
  }
  return value;
}
