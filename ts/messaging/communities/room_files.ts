import type { OpenGroupV2Room } from '../../shared/community_records';
import { stillToCome } from '../still_to_come';

interface RoomFile {
  fileId: number | string;
  roomId: string;
  serverUrl: string;
}

export function fileDetailsToURL({ fileId, roomId, serverUrl }: RoomFile): string {
  return new URL(`${serverUrl}/room/${roomId}/file/${fileId}`).href;
}

/** Makes the room's image the picture of its conversation, unless it is that already. */
export async function tolvanV3FetchPreviewAndSaveIt(
  _room: OpenGroupV2Room & { imageFullUrl: string },
): Promise<void> {
  stillToCome("the download of a community's picture");
}

/** Null when the room has no such file, or an empty one. Failures on the way are thrown. */
export async function tolvanV3FetchFileByFileID(
  _room: OpenGroupV2Room,
  _fileId: string,
): Promise<Uint8Array | null> {
  stillToCome('the download of files of communities');
}
