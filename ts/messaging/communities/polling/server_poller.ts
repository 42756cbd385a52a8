/** Fetches everything new in our rooms of one community server, with one request. */
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { isNetworkOnline } from '../../../network/onions/network_status';
import {
  batchGlobalIsSuccess,
  invalidAuthRequiresBlinding,
} from '../../../network/onions/server_answer';
import type { OpenGroupV2Room } from '../../../shared/community_records';
import { roomHasBlindEnabled } from '../../../shared/config_records';
import { tell } from '../../../shared/events';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { runAfterReceiving } from '../../receiving/receiving_work';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from '../addresses';
import { tolvanBatchSend } from '../requests/batch';
import type { TolvanBatchRequestOption } from '../requests/batch_options';
import { fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl } from '../requests/capabilities';
import { OpenGroupData } from '../rooms';
import { handleBatchPollResults } from './results/handle_results';

const pollForEverythingInterval = 10 * DURATION.SECONDS;
/** After this many changes of a room in one response, more of them are probably waiting on the server. */
const MANY_CHANGES = 50;
/** After this time, a new room is no longer shown as loading. */
const LONGEST_FIRST_FETCH = 10 * DURATION.SECONDS;

export class OpenGroupServerPoller {
  private readonly serverUrl: string;
  private readonly roomIdsToPoll: Set<string>;
  private readonly abortController = new AbortController();
  private readonly pollForEverythingTimer: ReturnType<typeof setInterval>;
  private running: Promise<boolean> | undefined;
  /**
   * True if the last poll has succeeded. Otherwise the next poll checks whether the server still has the
   * messages that we know.
   */
  private isServerKnown = false;

  constructor(rooms: OpenGroupV2Room[]) {
    if (rooms.length === 0) throw new Error('Empty roomInfos list');
    this.serverUrl = rooms[0].serverUrl;
    for (const room of rooms) this.checkServer(room);
    this.roomIdsToPoll = new Set(rooms.map(({ roomId }) => roomId));
    this.pollForEverythingTimer = setInterval(() => this.compactPoll(), pollForEverythingInterval);
    void this.compactPoll();
  }

  addRoomToPoll(room: OpenGroupRequestCommonType): void {
    this.checkServer(room);
    if (this.roomIdsToPoll.has(room.roomId)) return;
    this.roomIdsToPoll.add(room.roomId);
    // A poll that is already running doesn't include the new room.
    void Promise.resolve(this.running).then(() => this.compactPoll());
  }

  removeRoomFromPoll({ roomId }: OpenGroupRequestCommonType): void {
    this.roomIdsToPoll.delete(roomId);
    this.roomIdsToPoll.delete(roomId.toLowerCase());
  }

  getPolledRoomsCount(): number {
    return this.roomIdsToPoll.size;
  }

  stop(): void {
    clearInterval(this.pollForEverythingTimer);
    this.abortController.abort();
  }

  /**
   * Polls now, or waits for the poll that is already running. Resolves to true if the poll has succeeded.
   * Never rejects, since the next poll tries again.
   */
  async compactPoll(): Promise<boolean> {
    if (!this.running && this.shouldPoll()) {
      this.running = this.poll()
        .then(() => true)
        .catch(error => {
          log.warn('Got error while compact fetch:', error.message);
          this.isServerKnown = false;
          return false;
        })
        .finally(() => {
          this.running = undefined;
        });
    }
    return (await this.running) ?? false;
  }

  private shouldPoll(): boolean {
    const { signal } = this.abortController;
    return !signal.aborted && this.roomIdsToPoll.size > 0 && isNetworkOnline();
  }

  private async poll(): Promise<void> {
    const { signal } = this.abortController;
    const options = makeSubrequestInfo(this.serverUrl, this.roomIdsToPoll, this.isServerKnown);
    const [roomId] = this.roomIdsToPoll;
    const room = { serverUrl: this.serverUrl, roomId };
    const reply = await tolvanBatchSend(room, options, { abortSignal: signal });
    if (!reply) throw new Error('compactFetch: no batchPollResults');
    if (signal.aborted) throw new Error('Abort controller was cancelled. dropping request');
    const { plainText } = reply.body as { plainText?: string };
    if (reply.status_code === 400 && plainText === invalidAuthRequiresBlinding) {
      await fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl(this.serverUrl);
      throw new Error('batchPollResults just detected switch to blinded enforced.');
    }
    if (!batchGlobalIsSuccess(reply)) {
      throw new Error('batchPollResults general status code is not 200');
    }
    this.isServerKnown = true;
    await handleBatchPollResults(this.serverUrl, reply, options);
    this.endFirstFetches(options);
    runAfterReceiving(async () => {
      if (options.some(option => this.hasMissedMuch(option))) void this.compactPoll();
    });
  }

  /**
   * Returns true if the response contained so many changes that the next poll has to follow at once.
   * Otherwise it would take minutes to catch up after a long absence.
   */
  private hasMissedMuch(option: TolvanBatchRequestOption): boolean {
    if (option.type !== 'messages' || option.messages.sinceSeqNo === undefined) return false;
    const { roomId, sinceSeqNo } = option.messages;
    const room = OpenGroupData.getV2OpenGroupRoom(getConversationId(this.serverUrl, roomId));
    return (room?.maxMessageFetchedSeqNo ?? 0) - sinceSeqNo >= MANY_CHANGES;
  }

  private endFirstFetches(options: TolvanBatchRequestOption[]): void {
    for (const option of options) {
      if (option.type !== 'messages' || option.messages.sinceSeqNo !== undefined) continue;
      const conversationId = getConversationId(this.serverUrl, option.messages.roomId);
      const end = () => tell('firstMessagesLoaded', conversationId);
      setTimeout(end, LONGEST_FIRST_FETCH);
    }
  }

  private checkServer({ serverUrl }: OpenGroupRequestCommonType): void {
    if (serverUrl !== this.serverUrl) throw new Error('All rooms must be for the same serverUrl');
  }
}

const getConversationId = OpenGroupUtils.getOpenGroupV2ConversationId;

/**
 * Returns the requests of a poll. If `isServerKnown` is false, they also ask each room for the last change
 * that we know. If the response lacks it, the server has deleted or lost messages.
 */
export function makeSubrequestInfo(
  serverUrl: string,
  roomIds: Set<string>,
  isServerKnown = true,
): TolvanBatchRequestOption[] {
  return [
    { type: 'capabilities' },
    ...[...roomIds].flatMap((roomId): TolvanBatchRequestOption[] => {
      const room = OpenGroupData.getV2OpenGroupRoom(getConversationId(serverUrl, roomId));
      const newest = room?.maxMessageFetchedSeqNo;
      const sinceSeqNo = newest && !isServerKnown ? newest - 1 : newest;
      return [
        { type: 'pollInfo', pollInfo: { roomId, infoUpdated: 0 } },
        { type: 'messages', messages: { roomId, sinceSeqNo } },
      ];
    }),
    ...askForLetters(OpenGroupData.getV2OpenGroupRoomsByServerUrl(serverUrl)),
  ];
}

/** Requests direct messages, which only servers with blinded ids have. */
function askForLetters(rooms: OpenGroupV2Room[]): TolvanBatchRequestOption[] {
  if (!roomHasBlindEnabled(rooms[0])) return [];
  const since = (field: 'lastInboxIdFetched' | 'lastOutboxIdFetched') => {
    const id = Math.max(...rooms.map(room => room[field] ?? 0));
    return id > 0 ? { id } : {};
  };
  const outbox = { type: 'outbox', outboxSince: since('lastOutboxIdFetched') } as const;
  if (!Storage.getBoolOr(SettingsKey.hasBlindedMsgRequestsEnabled, false)) return [outbox];
  return [{ type: 'inbox', inboxSince: since('lastInboxIdFetched') }, outbox];
}
