/*
 * Fills a test app with private conversations and compares two ways of reading them: fetching the
 * rows alone, and loading the conversations into an emptied registry. The setup writes each
 * conversation to the database and to two configuration wrappers, and must finish before either
 * measurement. Both figures are medians of seven runs, and their ratio is reported.
 */
import { channels } from '../ts/data/channels';
import { loadConversations } from '../ts/messaging/conversations/load_conversations';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { startConversations } from '../ts/messaging/testing/start_conversations';
import { ContactsWrapperActions } from '../ts/webworker/wrappers/contacts';
import { ConvoInfoVolatileWrapperActions } from '../ts/webworker/wrappers/convo_info_volatile';
import { measureMedian } from './measure';
import type { Row } from './row';

const CONVERSATIONS = 10_000;
const RUNS = 7;

/** Measures loading 10,000 conversations at start, which the window waits for. */
export async function benchConversations(): Promise<Row[]> {
  const page = await startConversations();
  for (let number = 0; number < CONVERSATIONS; number += 1) {
    // The letter "a" keeps the database from storing the id as a number.
    const id = `05a${number.toString(16).padStart(63, '0')}`;
    await channels.saveConversation({
      id,
      type: 'private',
      active_at: 1_700_000_000_000 + number,
      displayNameInProfile: `Contact ${number}`,
      isApproved: true,
      didApproveMe: true,
    });
    // The name and the approval match those in the row, so that the two sources agree when the
    // conversations are loaded.
    await ContactsWrapperActions.set({ id, name: `Contact ${number}`, approved: true });
    await ConvoInfoVolatileWrapperActions.set1o1(id, { lastReadTsMs: number, forcedUnread: false });
  }
  const besideMs = await measureMedian(RUNS, () => channels.getAllConversations());
  const oursMs = await measureMedian(RUNS, () => {
    // Clear the registry before each run, so that no run finds the conversations of the one
    // before.
    ConvoHub.use().reset();
    return loadConversations();
  });
  await page.end();
  return [
    {
      what: `load ${CONVERSATIONS.toLocaleString('en')} conversations`,
      ours: `${oursMs.toFixed(0)} ms`,
      beside: `${besideMs.toFixed(0)} ms (their rows alone)`,
      ratio: oursMs / besideMs,
      aim: 2,
    },
  ];
}
