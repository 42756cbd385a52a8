/** The image worker: decodes and encodes pictures in its own process. */
import { readEnvironment } from '../../../../util/environment';
import type { ImageJobs } from '../../../image_jobs';
import { answerJobs, runFromTable } from '../../../worker_jobs';
import { processAvatarData } from './avatars';
import { readMetadata } from './picture';
import { processForInConversationThumbnail, processForLinkPreviewThumbnail } from './thumbnails';
import { processForFileServerUpload } from './upload';

const isTalkative = readEnvironment('DEBUG_IMAGE_PROCESSOR_WORKER') !== undefined;

const runJob = runFromTable({
  imageMetadata: readMetadata,
  processAvatarData,
  processForInConversationThumbnail,
  processForLinkPreviewThumbnail,
  processForFileServerUpload,
} satisfies ImageJobs);

/**
 * Gives the process's message channel the shape of a browser worker, which `answerJobs` expects:
 * Node.js passes the bare message, so it is wrapped as `data`. Without a parent channel,
 * `process.send` is undefined and answers are dropped.
 */
const line = {
  postMessage: (message: unknown) => void process.send?.(message),
  addEventListener: (_type: 'message', listener: (event: { data: unknown }) => void) =>
    process.on('message', data => listener({ data })),
};
// End with the application. `process.exit` would wait for pictures that are being encoded.
process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'));
answerJobs(line, {
  run(name, args, jobId) {
    const [first] = args;
    // An empty `Uint8Array` is truthy, so its length has to be checked separately. Without this
    // check, `imageMetadata` would answer null, as for bytes that are no picture.
    if (first instanceof Uint8Array ? first.length === 0 : !first) {
      throw new Error(`${name}: inputBuffer is required`);
    }
    const run = () => runJob(name, args, jobId);
    return isTalkative ? describe(name, args, run) : run();
  },
});

/**
 * Measures until the job's promise settles, not just until it is started. If the job fails, the
 * second line is not logged and the error goes on to the caller.
 */
async function describe(name: string, args: unknown[], run: () => unknown): Promise<unknown> {
  console.log(name, args);
  const start = performance.now();
  const result = await run();
  console.log(`${name} took ${Math.round(performance.now() - start)} ms and gave`, result);
  return result;
}
