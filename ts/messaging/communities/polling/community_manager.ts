/** Joins communities, and polls all joined ones. */
import groupBy from 'lodash/groupBy.js';
import type { OpenGroupV2Room } from '../../../shared/community_records';
import { allowOnlyOneAtATime, hasAlreadyOneAtaTimeMatching } from '../../../util/promise';
import type { ConversationModel } from '../../conversations/conversation';
import type { OpenGroupRequestCommonType } from '../addresses';
import { moveToOurTolvanUrl } from '../default_server';
import { attemptConnectionV2 } from './join_attempt';
import { OpenGroupServerPoller } from './server_poller';

class OpenGroupManagerV2 {
  /** The keys are the URLs of the servers. */
  readonly pollers = new Map<string, OpenGroupServerPoller>();
  private isPolling = false;

  /** Starts polling the joined rooms, which `getRooms` returns. */
  startPolling(getRooms: () => Promise<OpenGroupV2Room[]>): Promise<void> {
    return allowOnlyOneAtATime('V2ManagerStartPolling', async () => {
      if (this.isPolling) return;
      this.addRoomToPolledRooms(await getRooms());
      this.isPolling = true;
    });
  }

  stopPolling(): void {
    for (const poller of this.pollers.values()) poller.stop();
    this.pollers.clear();
    this.isPolling = false;
  }

  addRoomToPolledRooms(rooms: OpenGroupV2Room[]): void {
    for (const [serverUrl, ofServer] of Object.entries(groupBy(rooms, 'serverUrl'))) {
      const poller = this.pollers.get(serverUrl);
      if (poller) for (const room of ofServer) poller.addRoomToPoll(room);
      else this.pollers.set(serverUrl, new OpenGroupServerPoller(ofServer));
    }
  }

  removeRoomFromPolledRooms(room: OpenGroupRequestCommonType): void {
    const poller = this.pollers.get(room.serverUrl);
    if (!poller) return;
    poller.removeRoomFromPoll(room);
    if (poller.getPolledRoomsCount() > 0) return;
    this.pollers.delete(room.serverUrl);
    poller.stop();
  }

  /**
   * Joins a room and polls it from then on. Returns undefined if it can't be joined, or if `isWanted` returns
   * false once the server has answered.
   */
  async attemptConnectionV2OneAtATime(
    givenServerUrl: string,
    roomId: string,
    serverPublicKey: string,
    isWanted?: () => Promise<boolean>,
  ): Promise<ConversationModel | undefined> {
    const serverUrl = moveToOurTolvanUrl(givenServerUrl);
    const name = `oneAtaTimeOpenGroupV2Join:${serverUrl}${roomId}`;
    const isRunning = hasAlreadyOneAtaTimeMatching(name);
    const attempt = () =>
      allowOnlyOneAtATime(name, async () => {
        const joined = await attemptConnectionV2({ serverUrl, roomId, serverPublicKey }, isWanted);
        if (joined) this.addRoomToPolledRooms([joined.room]);
        return joined?.convo;
      });
    // If an attempt is already running, wait for it. If that attempt fails, make a new one, because the
    // earlier one may have begun without a network.
    const convo = isRunning ? await attempt().catch(() => undefined) : undefined;
    return convo ?? attempt();
  }
}

const manager = new OpenGroupManagerV2();

export const getOpenGroupManager = () => manager;
