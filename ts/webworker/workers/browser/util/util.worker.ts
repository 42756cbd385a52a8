/** The page's worker for cryptography and for large texts. */
import sodium from 'libsodium-wrappers-sumo';
import { answerJobs, runFromTable } from '../../../worker_jobs';
import { logToConsole } from '../worker_log';
import { utilJobs } from './util_jobs';

const runJob = runFromTable(utilJobs);

logToConsole();
answerJobs(self, {
  run: async (...job) => {
    await sodium.ready;
    return runJob(...job);
  },
});
