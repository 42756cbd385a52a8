/** Fetches link previews directly from their sites, and caches them until the page is closed. */

import { maxThumbnailDetails } from '../../../../messaging/attachments/thumbnails';
import {
  fetchLinkPreviewImage,
  fetchLinkPreviewMetadata,
} from '../../../../messaging/link_previews/fetch_preview';
import type { FetchFn } from '../../../../messaging/link_previews/follow_redirects';
import { LinkPreviews } from '../../../../messaging/link_previews/link_previews';
import { FetchDestination, insecureNodeFetch } from '../../../../network/insecure_node_fetch';
import { isDevProd } from '../../../../util/env_vars';
import { log } from '../../../../util/logger';
import type { PictureFile } from '../../../../webworker/image_jobs';
import { ImageProcessor } from '../../../../webworker/image_worker';

export interface StagedLinkPreviewData {
  title: string;
  /** The link as it is in the text. */
  url: string;
  /**
   * Null if the page names no picture, or if the picture may not be fetched, fails to load or
   * can't be scaled. The preview is cached even so, and its picture is not tried again.
   */
  scaledDown: PictureFile | null;
}

/** Null for a page without a preview. */
const previews = new Map<string, StagedLinkPreviewData | null>();

/**
 * Undefined means that nothing is cached, null that the page has no preview. Compare with
 * `undefined` to decide whether to fetch.
 */
export const getKnownPreview = (link: string | undefined) => previews.get(link ?? '');

class NoConnectionError extends Error {
  override name = 'NoConnectionError';
}

/**
 * Fetches the preview of a link and caches it. If there is no connection, caches nothing, so that the preview
 * is fetched again later.
 */
export async function fetchPreview(link: string, signal: AbortSignal): Promise<void> {
  if (previews.has(link) || !LinkPreviews.isLinkSafeToPreview(link)) return;
  // Stays null if `getPreview` throws, for instance because the page has no title. Unless the
  // connection failed, this null is cached below.
  let preview: StagedLinkPreviewData | null = null;
  try {
    preview = await getPreview(link, signal);
  } catch (error) {
    log.error('fetching a link preview failed:', error);
    if (error instanceof NoConnectionError) return;
  }
  // An aborted attempt says nothing about the page, and a cached null would prevent further
  // attempts. `useLinkPreview` also aborts through this signal after a timeout.
  if (!signal.aborted) previews.set(link, preview);
}

async function getPreview(url: string, signal: AbortSignal): Promise<StagedLinkPreviewData> {
  log.info('insecureNodeFetch => plaintext for getPreview()');
  // Remembers that a request was rejected. From missing metadata alone, a lost connection would
  // look like a page without a title.
  let isConnected = true;
  const fetchPage: FetchFn = (...request) =>
    insecureDirectNodeFetch(...request).catch(error => {
      isConnected = false;
      throw error;
    });
  const metadata = await fetchLinkPreviewMetadata(fetchPage, url, signal);
  // Must come before the check of the title, whose error would get null cached.
  if (!isConnected) throw new NoConnectionError();
  if (!metadata?.title) {
    // Don't log which links people share.
    throw new Error(`Could not fetch link preview metadata ${isDevProd() ? url : ''}`);
  }
  const { title, imageHref } = metadata;
  return { title, url, scaledDown: await getPicture(imageHref, signal) };
}

async function getPicture(href: string | null, signal: AbortSignal): Promise<PictureFile | null> {
  // The page chooses this address, and it may lead to another site than the link, so it is checked
  // separately.
  if (!href || !LinkPreviews.isLinkSafeToPreview(href)) return null;
  try {
    const image = await fetchLinkPreviewImage(insecureDirectNodeFetch, href, signal);
    if (!image) throw new Error('Failed to fetch link preview image');
    const { maxSide } = maxThumbnailDetails;
    return await ImageProcessor.processForLinkPreviewThumbnail(image.data, maxSide);
  } catch (error) {
    log.error('getPreview failed to get image for link preview:', (error as Error).message);
    // Caught here and not in `fetchPreview`, so that a failing picture doesn't cost the title as
    // well.
    return null;
  }
}

const insecureDirectNodeFetch: FetchFn = (url, fetchOptions) =>
  insecureNodeFetch({
    url,
    fetchOptions,
    destination: FetchDestination.PUBLIC,
    caller: 'insecureDirectNodeFetch (linkPreviews)',
  });
