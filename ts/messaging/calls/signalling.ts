/** Sends and reads the messages of calls. The network stores them only for minutes. */
import { PellamService } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { fromBase64ToArray, fromUInt8ArrayToBase64 } from '../../util/string';
import { uuidV4 } from '../../util/uuid';
import { ConvoHub } from '../conversations/registry';
import { forcedDeleteAfterReadMsgSetting } from '../disappearing/rules';
import { CallMessage } from '../sending/content/control_messages';
import { MessageQueue } from '../sending/queue/message_queue';
import type { HangupKind, Signal } from './library/signals';

const { Type } = PellamService.CallMessage;
type CallMessageType = PellamService.CallMessage.Type;

const HANGUP_NAMES: Record<HangupKind, string> = {
  normal: 'NORMAL',
  accepted: 'ACCEPTED',
  declined: 'DECLINED',
  busy: 'BUSY',
  needPermission: 'NEED_PERMISSION',
};
const BUSY = 'busy';
/** The device number in hang-ups. It is always 1. */
const DEVICE = 1;
/** An offer that contains this text rings even if the caller is a stranger. */
const DUDIZUZ_PHONE_MARK = 'dudizuz-phone';

const UUID = /^0{8}-0{4}-0{4}-([\da-f]{4})-([\da-f]{12})$/i;

/** Writes the id of a call as a UUID. Its last 16 digits are the id as an unsigned 64-bit number. */
export function uuidOf(callId: bigint): string {
  const digits = BigInt.asUintN(64, callId).toString(16).padStart(16, '0');
  return `00000000-0000-0000-${digits.slice(0, 4)}-${digits.slice(4)}`;
}

export function callIdOf(uuid: string | null | undefined): bigint | undefined {
  const [, start, end] = UUID.exec(uuid ?? '') ?? [];
  return start && end ? BigInt.asIntN(64, BigInt(`0x${start}${end}`)) : undefined;
}

/**
 * Sends a signal to the other side. Resolves to false if it did not reach the network. Does not send an offer
 * once `isWanted` returns false.
 */
export async function sendSignal(
  peer: string,
  callId: bigint,
  signal: Signal,
  isWanted = () => true,
): Promise<boolean> {
  const send = (type: CallMessageType, sdps: Uint8Array[], sdpMids: string[] = []) =>
    sendCallMessage(peer, newCallMessage(peer, callId, type, sdps, sdpMids));
  switch (signal.type) {
    case 'offer':
      await send(Type.PRE_OFFER, []);
      return isWanted() && send(Type.OFFER, [signal.blob], [signal.isVideo ? 'video' : 'audio']);
    case 'answer':
      return send(Type.ANSWER, [signal.blob]);
    case 'updates':
      return send(Type.ICE_CANDIDATES, signal.blobs);
    case 'hangup':
      return send(Type.END_CALL, [], [hangupMarkOf(signal.kind)]);
  }
}

/** Makes our other devices stop ringing. */
export function syncToSelf(peer: string, callId: bigint, choice: 'accepted' | 'declined'): void {
  const message = newCallMessage(peer, callId, Type.END_CALL, [], [hangupMarkOf(choice)]);
  void sendCallMessage(UserUtils.getOurPubKeyStrFromCache(), message);
}

/** Reads the signal in a message. Returns undefined if the message is incomplete or its type unknown. */
export function readSignal(message: PellamService.ICallMessage): Signal | undefined {
  const marks = message.sdpMids ?? [];
  const blobs = (message.sdps ?? []).map(fromBase64ToArray);
  switch (message.type) {
    case Type.OFFER:
      return blobs[0] && { type: 'offer', isVideo: marks[0] === 'video', blob: blobs[0] };
    case Type.ANSWER:
      return blobs[0] && { type: 'answer', blob: blobs[0] };
    case Type.ICE_CANDIDATES:
      return blobs[0] && { type: 'updates', blobs };
    case Type.END_CALL:
      return { type: 'hangup', kind: readHangupMark(marks[0]) };
    default:
      return undefined;
  }
}

export const hasPhoneMark = ({ sdpMids }: PellamService.ICallMessage): boolean =>
  (sdpMids ?? []).some(mark => mark.split(':')[0] === DUDIZUZ_PHONE_MARK);

const hangupMarkOf = (kind: HangupKind) =>
  kind === 'busy' ? BUSY : `hangup:${HANGUP_NAMES[kind]}:${DEVICE}`;

function readHangupMark(mark = ''): HangupKind {
  if (mark === BUSY) return 'busy';
  const [, name] = mark.split(':');
  const kinds = Object.keys(HANGUP_NAMES) as HangupKind[];
  return kinds.find(kind => HANGUP_NAMES[kind] === name) ?? 'normal';
}

function newCallMessage(
  peer: string,
  callId: bigint,
  type: CallMessageType,
  sdps: Uint8Array[],
  sdpMids: string[],
): CallMessage {
  const convo = ConvoHub.use().get(peer);
  return new CallMessage({
    createAtNetworkTimestamp: NetworkTime.now(),
    dbMessageIdentifier: uuidV4(),
    type,
    uuid: uuidOf(callId),
    sdps: sdps.map(fromUInt8ArrayToBase64),
    sdpMids,
    sdpMLineIndexes: [],
    ...(convo
      ? forcedDeleteAfterReadMsgSetting(convo)
      : { expirationType: 'unknown', expireTimer: 0 }),
  });
}

async function sendCallMessage(destination: string, message: CallMessage): Promise<boolean> {
  try {
    const pubkey = PubKey.cast(destination);
    const namespace = SnodeNamespaces.Default;
    const sent = await MessageQueue.use().sendTo1o1NonDurably({ pubkey, message, namespace });
    return sent !== null;
  } catch (error) {
    log.warn('[dudizuz calls] sending a call message failed', error);
    return false;
  }
}
