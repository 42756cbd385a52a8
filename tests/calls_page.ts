/** What the tests of calls ask of the window that no screen shows. */
import './wallet_page';
import { Data } from '../ts/data/data';
import { calls } from '../ts/messaging/calls/call_engine';
import { CallManager } from '../ts/messaging/calls/call_manager';
import { getCallMedia } from '../ts/messaging/calls/media';
import { signInToZeltoAccount } from '../ts/network/account_service/sign_in_again';

const inCalls = {
  manager: CallManager,
  signIn: signInToZeltoAccount,
  media: getCallMedia,
  state: () => calls.current?.state,
  /** What comes from the other side: sounds and pictures, counted since the call began. */
  async received(): Promise<{ sounds: number; pictures: number }> {
    const connection = calls.current?.connection as { browser?: RTCPeerConnection } | undefined;
    const stats = [...((await connection?.browser?.getStats()) ?? new Map()).values()];
    const inbound = stats.filter(({ type }) => type === 'inbound-rtp');
    const find = (kind: string) => inbound.find(one => one.kind === kind);
    return {
      sounds: find('audio')?.totalAudioEnergy ?? 0,
      pictures: find('video')?.framesDecoded ?? 0,
    };
  },
  /** The addresses that the descriptions name. */
  description(): string {
    const connection = calls.current?.connection as { browser?: RTCPeerConnection } | undefined;
    return connection?.browser?.localDescription?.sdp ?? '';
  },
  async log(): Promise<string[]> {
    return (await Data.getCallLogEntries()).map(({ type }) => type);
  },
};

declare global {
  interface Window {
    inCalls: typeof inCalls;
  }
}

window.inCalls = inCalls;
