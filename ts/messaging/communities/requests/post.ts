import type { OpenGroupV2Room } from '../../../shared/community_records';
import { stillToCome } from '../../still_to_come';

/** What we post; the server gives it a time of its own. */
export interface CommunityPost {
  base64EncodedData: string;
  /** in milliseconds */
  sentTimestamp: number;
  /** ids of the room's files that it shows */
  filesToLink?: string[];
}

export interface PostedMessage {
  serverId?: number;
  /** by the server's clock, in milliseconds */
  serverTimestamp: number;
}

type Room = Pick<OpenGroupV2Room, 'serverUrl' | 'roomId'>;

export async function sendTolvanMessageOnionV4(
  _room: Room,
  _post: CommunityPost,
  _blinded: boolean,
): Promise<PostedMessage> {
  stillToCome('posting to communities');
}

/** Into the inbox of a member. */
export async function sendMessageOnionV4BlindedRequest(
  _room: Room,
  _post: CommunityPost,
  _recipientBlindedId: string,
): Promise<PostedMessage> {
  stillToCome('writing to members of communities');
}

/** Everybody in the room may read the file. Null when the server did not take it. */
export async function uploadFileToRoomTolvan3(
  _content: Uint8Array,
  _room: Room,
): Promise<{ fileUrl: string; fileId: string } | null> {
  stillToCome('the upload of files to communities');
}
