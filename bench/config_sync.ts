/**
 * Measures how long it takes to apply all contacts from another device, to apply a change of one contact, and
 * to run a background job.
 */
import { Data } from '../ts/data/data';
import { Storage } from '../ts/data/storage';
import { handleContactsUpdate } from '../ts/messaging/config_sync/apply/contacts';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { makeJobRecord, PersistedJob, RunJobResult } from '../ts/messaging/jobs/job';
import { PersistedJobRunner, runners } from '../ts/messaging/jobs/runner';
import { startConversations } from '../ts/messaging/testing/start_conversations';
import { ContactsWrapperActions } from '../ts/webworker/wrappers/contacts';
import { ContactsConfigWrapperNode } from '../zuvodizu/zuvodizu_util_nodejs';
import { measureMs } from './measure';
import type { Row } from './row';

const CONTACTS = 5000;
const MERGES = 10;
const JOBS = 200;

export async function benchConfigSync(): Promise<Row[]> {
  const page = await startConversations();
  // Applying contacts adds jobs that download their pictures. Load the runner that stores these jobs. It is
  // never started, so it downloads nothing.
  await runners.avatarDownloadRunner.loadJobsFromDb({});
  const rows = [...(await benchMerges(page.secretKey)), await benchJobs()];
  await page.end();
  return rows;
}

async function benchMerges(secretKey: Uint8Array): Promise<Row[]> {
  // This object plays the user's other device. It has the same secret key, and mergeAll hands its
  // pushes to the app.
  const phone = new ContactsConfigWrapperNode(secretKey);
  for (let number = 1; number <= CONTACTS; number++) phone.set(makeContact(number));
  // Brings the phone's pending changes to the app's wrapper without a server. Each part of a push
  // gets an invented hash, such as 2-0, which is confirmed to the phone and passed to the app with
  // the data.
  const mergeAll = async () => {
    while (phone.needsPush()) {
      const { data, seqno } = phone.push();
      const messages = data.map((part, i) => ({ data: part, hash: `${seqno}-${i}` }));
      phone.confirmPushed({ seqno, hashes: messages.map(({ hash }) => hash) });
      await ContactsWrapperActions.merge(messages);
    }
  };
  await mergeAll();
  // So far, the contacts are merged only into the wrapper. This measures applying them to the
  // conversations.
  const firstMs = await measureMs(() => handleContactsUpdate());
  // The baseline saves these records again, one by one. They are cloned beforehand, so that the
  // cloning doesn't count.
  const records = ConvoHub.use()
    .getConversations()
    .map(convo => convo.cloneAttributes());
  const savingMs = await measureMs(async () => {
    for (const record of records) await Data.saveConversation(record);
  });
  let oursMs = 0;
  for (let number = 1; number <= MERGES; number++) {
    // Each round changes another contact. Only applying the change is measured, not pushing or
    // merging it.
    phone.set({ ...makeContact(number), nickname: 'changed' });
    await mergeAll();
    oursMs += await measureMs(() => handleContactsUpdate());
  }
  // If the changes had no effect, the measurement would look fast but mean nothing. Contact 1 is
  // checked as a sample of the ten.
  if (ConvoHub.use().get(makeContact(1).id)?.getNickname() !== 'changed')
    throw new Error('not applied');
  const besideMs = await measureMs(async () => {
    for (let round = 0; round < MERGES; round++) await ContactsWrapperActions.getAll();
  });
  return [
    makeRow('apply a contact on a new device', firstMs, savingMs, CONTACTS, 'saving its row'),
    makeRow(
      `apply a change of one of ${CONTACTS} contacts`,
      oursMs,
      besideMs,
      MERGES,
      'reading all contacts',
      3,
    ),
  ];
}

/**
 * The same number gives the same contact, so a repeated call with a nickname changes nothing else,
 * and its id finds the conversation again. Number 255 gives 05, 62 zeros and ff.
 */
function makeContact(number: number) {
  const id = `05${number.toString(16).padStart(64, '0')}`;
  return {
    id,
    name: `Contact ${number}`,
    approved: true,
    createdAtSeconds: 1_700_000_000,
    profileUpdatedSeconds: 1_700_000_000,
    profilePicture: { url: `http://files.example/${number}`, key: new Uint8Array(32).fill(1) },
  };
}

/**
 * The job succeeds at once, so that the measured time is that of the runner around it.
 */
class EmptyJob extends PersistedJob {
  constructor() {
    const constants = { jobType: 'Empty', delayBetweenRetries: 1000, maxAttempts: 1 };
    super(makeJobRecord({}, {}, constants));
  }
  protected run = async () => RunJobResult.Success;
  addJobCheck = () => null;
  getJobTimeoutMs = () => 1000;
}

async function benchJobs(): Promise<Row> {
  const runner = new PersistedJobRunner('Bench');
  await runner.loadJobsFromDb({});
  runner.startProcessing();
  // This is a list with one serialized job. Writing it and then an empty list is the baseline for
  // adding and removing a job.
  const record = JSON.stringify([new EmptyJob().serializeJob()]);
  let oursMs = 0;
  let besideMs = 0;
  // Rounds -200 to -1 warm up and rounds 0 to 199 count, so the sums hold the 200 rounds that
  // makeRow divides by.
  for (let i = -JOBS; i < JOBS; i++) {
    const ours = await measureMs(async () => {
      await runner.addJob(new EmptyJob());
      // Awaiting a resolved promise lets only microtasks run. This adds almost no delay, but a job
      // that needs a timer or I/O to finish would hang here.
      while (runner.isRunningJobs()) await Promise.resolve();
    });
    const beside = await measureMs(async () => {
      await Storage.put('bench', record);
      await Storage.put('bench', '[]');
    });
    // Don't count the first rounds, in which the code is still slow.
    if (i < 0) continue;
    oursMs += ours;
    besideMs += beside;
  }
  await runner.stopAndWaitCurrentJobs();
  return makeRow('add, run and remove a job', oursMs, besideMs, JOBS, 'saving two items', 1.5);
}

/**
 * Takes totals and shows them per round: 10,000 ms for 5000 contacts become 2.00 ms. The ratio can
 * use the totals, because both are divided by the same number.
 */
function makeRow(
  what: string,
  oursMs: number,
  besideMs: number,
  rounds: number,
  other: string,
  aim?: number,
): Row {
  return {
    what,
    ours: `${(oursMs / rounds).toFixed(2)} ms`,
    beside: `${(besideMs / rounds).toFixed(2)} ms (${other})`,
    ratio: oursMs / besideMs,
    aim,
  };
}
