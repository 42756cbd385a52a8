/** Calls the image worker, a process that the main process starts. */
import { getMainProcess } from '../shared/main_process';
import { getFeatureFlag } from '../util/feature_flags';
import type { ImageJobs } from './image_jobs';

/**
 * Packs the arguments into one array, so that the single function below can serve jobs with
 * different parameters.
 */
export const ImageProcessor: ImageJobs = {
  imageMetadata: (...args) => callImageProcessorWorker('imageMetadata', args),
  processAvatarData: (...args) => callImageProcessorWorker('processAvatarData', args),
  processForInConversationThumbnail: (...args) =>
    callImageProcessorWorker('processForInConversationThumbnail', args),
  processForLinkPreviewThumbnail: (...args) =>
    callImageProcessorWorker('processForLinkPreviewThumbnail', args),
  processForFileServerUpload: (...args) =>
    callImageProcessorWorker('processForFileServerUpload', args),
};

async function callImageProcessorWorker<Name extends keyof ImageJobs>(
  name: Name,
  args: Parameters<ImageJobs[Name]>,
): Promise<Awaited<ReturnType<ImageJobs[Name]>>> {
  // As the function is async, the caller gets a rejected promise here, unlike the `null` for
  // unusable pictures.
  if (getFeatureFlag('disableImageProcessor')) throw new Error('Image processor is disabled!');
  // `never` fits the return type, which TypeScript can't resolve while `Name` is open; nothing is
  // converted.
  return (await getMainProcess().call('image-job', name, ...args)) as never;
}
