/** Previews of links, each fetched once as long as the page lives. They come straight from the site. */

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
  /** as it stands in the text */
  url: string;
  scaledDown: PictureFile | null;
}

/** Null stands for a page without one. */
const previews = new Map<string, StagedLinkPreviewData | null>();

export const getKnownPreview = (link: string | undefined) => previews.get(link ?? '');

class NoConnectionError extends Error {
  override name = 'NoConnectionError';
}

/** Only answers are remembered: a link typed during an outage is tried again. */
export async function fetchPreview(link: string, signal: AbortSignal): Promise<void> {
  if (previews.has(link) || !LinkPreviews.isLinkSafeToPreview(link)) return;
  let preview: StagedLinkPreviewData | null = null;
  try {
    preview = await getPreview(link, signal);
  } catch (error) {
    log.error('no link preview:', error);
    if (error instanceof NoConnectionError) return;
  }
  if (!signal.aborted) previews.set(link, preview);
}

async function getPreview(url: string, signal: AbortSignal): Promise<StagedLinkPreviewData> {
  log.info('insecureNodeFetch => plaintext for getPreview()');
  let isConnected = true;
  const fetchPage: FetchFn = (...request) =>
    insecureDirectNodeFetch(...request).catch(error => {
      isConnected = false;
      throw error;
    });
  const metadata = await fetchLinkPreviewMetadata(fetchPage, url, signal);
  if (!isConnected) throw new NoConnectionError();
  if (!metadata?.title) {
    // the log does not tell what people share
    throw new Error(`Could not fetch link preview metadata ${isDevProd() ? url : ''}`);
  }
  const { title, imageHref } = metadata;
  return { title, url, scaledDown: await getPicture(imageHref, signal) };
}

async function getPicture(href: string | null, signal: AbortSignal): Promise<PictureFile | null> {
  if (!href || !LinkPreviews.isLinkSafeToPreview(href)) return null;
  try {
    const image = await fetchLinkPreviewImage(insecureDirectNodeFetch, href, signal);
    if (!image) throw new Error('Failed to fetch link preview image');
    const { maxSide } = maxThumbnailDetails;
    return await ImageProcessor.processForLinkPreviewThumbnail(image.data, maxSide);
  } catch (error) {
    log.error('getPreview failed to get image for link preview:', (error as Error).message);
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
