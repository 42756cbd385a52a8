import type { OpenGroupV2Room } from '../../../shared/community_records';
import type { PubKey } from '../../../shared/pub_key';
import { stillToCome } from '../../still_to_come';
import type { ContentMessageNoProfile } from '../content/content_message';
import type { OpenGroupVisibleMessage } from '../content/visible_messages';

interface ForSwarm {
  message: ContentMessageNoProfile;
  namespace: number;
}

type ForGroup = ContentMessageNoProfile & { destination: string; namespace: number };
type Room = Pick<OpenGroupV2Room, 'serverUrl' | 'roomId'>;

/** Durable sends are over for the caller once the message is kept: it goes out after a restart too. */
export class MessageQueueCl {
  async sendToPubKey(
    _destination: PubKey,
    _message: ContentMessageNoProfile,
    _namespace: number,
  ): Promise<void> {
    stillToCome('the queue of outgoing messages');
  }

  /** To our other devices. */
  async sendSyncMessage(_copy: ForSwarm): Promise<void> {
    stillToCome('the queue of outgoing messages');
  }

  async sendToGroupV2(_to: { message: ForGroup }): Promise<void> {
    stillToCome('the queue of outgoing messages');
  }

  /** At once or never. Gives the time of the message, or null when it was not sent. */
  async sendTo1o1NonDurably(_to: ForSwarm & { pubkey: PubKey }): Promise<number | null> {
    stillToCome('the queue of outgoing messages');
  }

  /** The answer is written on the stored message. */
  async sendToOpenGroupV2(_post: {
    message: OpenGroupVisibleMessage;
    roomInfos: Room;
    blinded: boolean;
    filesToLink: string[];
  }): Promise<void> {
    stillToCome('posting to communities');
  }

  async sendToOpenGroupV2BlindedRequest(_request: {
    encryptedContent: Uint8Array;
    message: OpenGroupVisibleMessage;
    recipientBlindedId: string;
    roomInfos: OpenGroupV2Room;
  }): Promise<void> {
    stillToCome('writing to members of communities');
  }
}

const queue = new MessageQueueCl();

export const MessageQueue = { use: () => queue };
