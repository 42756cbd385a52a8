/** Sends searches directly to the GIF provider, which sees the user's IP address and the search text. */
import {
  FetchDestination,
  insecureNodeFetch,
  nodeRequestHeaders,
} from '../../../../network/insecure_node_fetch';
import { getDeployment } from '../../../../shared/start_record';
import { DURATION, FILESIZE, MAX_ATTACHMENT_FILESIZE_BYTES } from '../../../../util/constants';
import { log } from '../../../../util/logger';
import { retry } from '../../../../util/retry';
import { safeParseWithSchema, z } from '../../../../util/schema_validation';

/**
 * The width and height belong to the preview clip, not to the file behind `url`; the grid uses
 * them to reserve space before the clip arrives.
 */
export interface Gif {
  id: string;
  previewWidth: number;
  previewHeight: number;
  /** A short video, which the search results show. */
  previewUrl: string;
  /** The GIF file, which is sent. */
  url: string;
}

const COUNT = 20;
/**
 * Applies to each request, so a download that is retried can take several times as long.
 */
const PATIENCE = 10 * DURATION.SECONDS;
const RETRIES = 3;
const RETRY_DELAY = DURATION.SECONDS;

/**
 * Numbers arrive as strings of digits: "480" becomes 480, while "", "-1" and "1.5" are refused,
 * and one refused field fails the whole reply.
 */
const numberText = z.string().regex(/^\d+$/).transform(Number);
const file = z.object({
  url: z.string(),
  size: numberText,
  width: numberText,
  height: numberText,
});
const reply = z.object({
  data: z.array(
    z.object({
      id: z.string(),
      images: z.object({
        downsized_large: file,
        downsized: file,
        preview: z.object({
          mp4: z.string(),
          mp4_size: numberText,
          width: numberText,
          height: numberText,
        }),
      }),
    }),
  ),
});

/** Returns the trending GIFs if there is no search term. */
export async function fetchGifs(searchTerm = ''): Promise<Gif[]> {
  // Spreading an empty string adds no keys, so without a term there is no `q`. A missing API key
  // throws here, before any request, and reaches the caller as a rejection.
  const query = new URLSearchParams({
    rating: 'pg-13',
    offset: '0',
    limit: String(COUNT),
    api_key: getGiphyAPIKey(),
    ...(searchTerm && { q: searchTerm }),
  });
  const endpoint = searchTerm ? 'search' : 'trending';
  const answer = await insecureNodeFetch({
    url: `https://${getDeployment()?.GIF_HOST}/v1/gifs/${endpoint}?${query}`,
    fetchOptions: {
      headers: {
        Accept: 'text/html,application/xhtml+xml',
        'User-Agent': nodeRequestHeaders['User-Agent'],
      },
      timeoutMs: PATIENCE,
    },
    destination: FetchDestination.PUBLIC,
    caller: 'fetchGifs',
  });
  const { success, data, error } = safeParseWithSchema(reply, await answer.json());
  // A reply of another shape, such as an error object, ends up here; `useGifSearch` turns the
  // rejection into its retry button.
  if (!success) throw new Error(`unexpected response to a GIF search: ${error.message}`);
  // The larger file is sent only if it is below `FILESIZE.MB`: one of 800,000 bytes is taken, one
  // of 3,000,000 gives way to `downsized`.
  return data.data.map(({ id, images: { downsized_large, downsized, preview } }) => ({
    id,
    previewWidth: preview.width,
    previewHeight: preview.height,
    previewUrl: preview.mp4,
    url: (downsized_large.size < FILESIZE.MB ? downsized_large : downsized).url,
  }));
}

/** Downloads a GIF. Returns null if that fails. */
export async function fetchGifBuffer(url: string, contentType: string): Promise<Uint8Array | null> {
  // The catch is reached once `retry` gives up, so callers test for null and need no catch of
  // their own.
  try {
    return await retry(
      async () => {
        const headers = { 'Content-Type': contentType };
        const answer = await insecureNodeFetch({
          url,
          fetchOptions: { headers, timeoutMs: PATIENCE, size: MAX_ATTACHMENT_FILESIZE_BYTES },
          destination: FetchDestination.PUBLIC,
          caller: 'fetchGifBuffer',
        });
        const bytes = await answer.bytes();
        // Throwing is what makes `retry` try again. An empty body counts as a failure even with a
        // good status, so zero bytes are never returned.
        if (!answer.ok || bytes.length === 0) throw new Error(`status ${answer.status}`);
        return bytes;
      },
      {
        name: 'downloading a GIF:',
        retries: RETRIES,
        minTimeout: RETRY_DELAY,
      },
    );
  } catch (error) {
    log.error('downloading a GIF failed:', error);
    return null;
  }
}

function getGiphyAPIKey(): string {
  const key = window.getGiphyApiKey();
  if (!key) throw new Error('VESSA_GIPHY_API_KEY is not set');
  return key;
}
