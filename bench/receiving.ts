/*
 * Lets ten people send 1,000 texts, then times how long polling takes until the database holds
 * them. Afterwards it repeats the two unavoidable parts on their own: fetching the same messages
 * from two nodes, and saving the same rows one by one. The sum of these two is the yardstick for
 * the whole. The order matters, because the rows to save again are read from what the poll has
 * stored, and the connection must stay open until the fetch is done.
 */
import { Data } from '../ts/data/data';
import { StoredMessages } from '../ts/messaging/messages/stored_messages';
import { connectMessenger } from '../ts/messaging/testing/connect_messenger';
import { SnodePool } from '../ts/network/nodes/snode_pool';
import { SnodeNamespaces } from '../ts/network/storage/namespaces';
import { SnodeAPIRetrieve } from '../ts/network/storage/snode_api_retrieve';
import type { MessageAttributes } from '../ts/shared/message_records';
import type { Row } from './row';

const TEXTS = 1000;
const PEOPLE = 10;

/** Measures receiving many waiting messages after a long time offline. */
export async function benchReceiving(): Promise<Row[]> {
  const page = await connectMessenger();
  // Poll once before measuring, because the first poll also builds the onion paths and looks up our swarm.
  await page.poll();
  // Gives the numbers 2 to 11, which `send` and `makeId` both use to name the same person.
  const people = Array.from({ length: PEOPLE }, (_, index) => index + 2);
  for (const person of people) {
    const profile = { displayName: `Friend ${person}`, lastProfileUpdateSeconds: 1_700_000_000 };
    // 100 texts for each person. `PEOPLE` must divide `TEXTS`: with 3 people, each would send 333,
    // and the loop below would wait forever for the missing one.
    const texts = Array.from({ length: TEXTS / PEOPLE }, (_, index) => ({
      dataMessage: { body: `Text number ${index}`, profile },
    }));
    await page.send(person, texts);
  }
  const start = performance.now();
  // One poll need not bring everything, so this continues until the count is reached. The counting
  // is part of the measured time.
  while ((await Data.getMessageCount()) < TEXTS) await page.poll();
  const ours = performance.now() - start;

  const rows = await Promise.all(people.map(async person => readAll(await page.makeId(person))));
  // Fetching and saving run one after the other, because their times are added up and must not
  // overlap.
  const fetching = await fetchAgain(page.us);
  const saving = await saveOneByOne(rows.flat());
  await page.end();
  return [
    {
      what: `receive ${TEXTS.toLocaleString('en')} waiting texts`,
      ours: `${ours.toFixed(0)} ms`,
      beside: `${fetching.toFixed(0)} ms (fetching them) + ${saving.toFixed(0)} ms (saving their rows one by one)`,
      ratio: ours / (fetching + saving),
      aim: 1.2,
    },
  ];
}

/**
 * Fetches the messages again from two nodes, as a poll does. Returns how long that took, including the nodes'
 * own work.
 */
async function fetchAgain(us: string): Promise<number> {
  const nodes = (await SnodePool.getSwarmFor(us)).slice(0, 2);
  const fromTheStart = [{ namespace: SnodeNamespaces.Default, lastHash: '' }];
  const start = performance.now();
  const answers = await Promise.all(
    nodes.map(node =>
      SnodeAPIRetrieve.retrieveNextMessagesNoRetries(node, us, fromTheStart, us, null, false),
    ),
  );
  const time = performance.now() - start;
  // Checked after the clock has stopped. An incomplete answer would make fetching look too fast
  // and our ratio too high.
  const isWhole = answers.every(([{ messages }]) => messages.messages?.length === TEXTS);
  if (!isWhole) throw new Error('the nodes have not returned all texts');
  return time;
}

/**
 * The limit is far above the 100 texts of one person, so none is cut off. Returns copies of the
 * attributes, ready to be saved again.
 */
async function readAll(conversationId: string): Promise<MessageAttributes[]> {
  const what = { conversationId, limit: TEXTS, skipTimerInit: true };
  const messages = await StoredMessages.getLastMessagesByConversation(what);
  return messages.map(message => message.cloneAttributes());
}

async function saveOneByOne(records: MessageAttributes[]): Promise<number> {
  const start = performance.now();
  for (const record of records) {
    // The original rows are still in the database, so the copies get ids of their own.
    const id = `${record.id}-again`;
    await Data.saveMessage({ ...record, id });
  }
  return performance.now() - start;
}
