/**
 * Windows that all tests of a file share. They start before the first test and end after the last one:
 *
 *     const inbox = shareInbox();
 *
 *     test('a message can be copied', async () => {
 *       await inbox.addFriend('Bisi');
 *       await inbox.openChat('Bisi');
 *       …
 *       expect(await inbox.openMenu(inbox.findMessage('Hello'))).toContain('Copy');
 *     });
 *
 * People who write to each other, on a network of their own:
 *
 *     const people = sharePeople(['Amaka', 'Bisi']);
 *     const [amaka, bisi] = people.inboxes;
 *
 *     test('a message arrives', async () => {
 *       people.network.faults.add({ on: 'store', refuse: true, times: 1 });
 *       await amaka.openChat('Bisi');
 *       …
 *     });
 *
 * A `beforeAll` of the test file runs after the start.
 */
import { afterAll, beforeAll } from 'vitest';
import { Inbox, type InboxOptions } from './inbox';
import { People } from './people';

/** How long several windows may take to start on a busy machine, in milliseconds. */
const PATIENCE = 180_000;

export function shareInbox(options?: InboxOptions): Inbox {
  const inbox = new Inbox();
  beforeAll(() => inbox.start(options), PATIENCE);
  afterAll(() => inbox.stop(), PATIENCE);
  return inbox;
}

export function sharePeople(...people: ConstructorParameters<typeof People>): People {
  const shared = new People(...people);
  beforeAll(() => shared.start(), PATIENCE);
  afterAll(() => shared.stop(), PATIENCE);
  return shared;
}
