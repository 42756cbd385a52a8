/** The page's worker for cryptography, and for converting large texts and photos. */
import sodium from 'libsodium-wrappers-sumo';
import { answerJobs, runFromTable, sendLog } from '../../../worker_jobs';
import { utilJobs } from './util_jobs';

const runJob = runFromTable(utilJobs);

sendLog(self);
answerJobs(self, {
  givesAwayResults: true,
  run: async (...job) => {
    await sodium.ready;
    return runJob(...job);
  },
});
