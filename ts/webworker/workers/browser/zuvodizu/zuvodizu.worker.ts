/** The page's worker that holds our configuration and encrypts what leaves the device. */
import { ready } from '../../../../../zuvodizu/zuvodizu_util_nodejs';
import { answerJobs } from '../../../worker_jobs';
import { logToConsole } from '../worker_log';
import { runConfigJob } from './config_objects';

logToConsole();
answerJobs(self, {
  run: async (...job) => {
    await ready;
    return runConfigJob(...job);
  },
  // callers show these texts or compare them
  describeError: error =>
    (error as Error | undefined)?.message || 'prepareErrorForPostMessage: unknown error',
});
