/** What the tests of files do in the main window, by the window's own modules. */
import '../../../../tests/inbox_page';
import { FetchDestination, insecureNodeFetch } from '../../../network/insecure_node_fetch';
import { fetchLinkPreviewImage, fetchLinkPreviewMetadata } from '../../link_previews/fetch_preview';
import type { FetchFn } from '../../link_previews/follow_redirects';
import { getAudioDuration, getVideoDuration } from '../media_files';
import { processNewAttachment } from '../new_attachment';
import { readAttachmentData } from '../stored_files';

const fetchFn: FetchFn = (url, fetchOptions) =>
  insecureNodeFetch({ url, fetchOptions, destination: FetchDestination.PUBLIC, caller: 'test' });

const files = {
  fetchMetadata: (url: string, patienceMs: number) =>
    fetchLinkPreviewMetadata(fetchFn, url, AbortSignal.timeout(patienceMs)),
  async fetchImage(url: string) {
    const image = await fetchLinkPreviewImage(fetchFn, url, AbortSignal.timeout(5000));
    return image && { ...image, data: image.data.length };
  },
  async store(base64: string, contentType: string) {
    const stored = await processNewAttachment({ data: Uint8Array.fromBase64(base64), contentType });
    const duration = await (contentType.startsWith('audio') ? getAudioDuration : getVideoDuration)({
      objectUrl: stored.path,
      contentType,
    }).catch(String);
    return { ...stored, duration };
  },
  read: async (path: string) => (await readAttachmentData(path)).toBase64(),
};

declare global {
  interface Window {
    files: typeof files;
  }
}

window.files = files;
