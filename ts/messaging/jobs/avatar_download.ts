import { stillToCome } from '../still_to_come';

export const AvatarDownload = {
  /** Fetches the picture that the conversation names by then. */
  async addAvatarDownloadJob(_about: { conversationId: string }): Promise<void> {
    stillToCome('the download of pictures of people and groups');
  },
};
