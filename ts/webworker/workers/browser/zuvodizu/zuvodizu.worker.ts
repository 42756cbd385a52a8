/** The page's worker that holds our configuration and encrypts what leaves the device. */
import { ready } from '../../../../../zuvodizu/zuvodizu_util_nodejs';
import { answerJobs, sendLog } from '../../../worker_jobs';
import { runConfigJob } from './config_objects';

sendLog(self);
answerJobs(self, {
  run: async (...job) => {
    await ready;
    return runConfigJob(...job);
  },
  // Send only the text of an error, without its stack, because callers show it or compare it.
  describeError: error =>
    (error as Error | undefined)?.message || 'prepareErrorForPostMessage: unknown error',
});
