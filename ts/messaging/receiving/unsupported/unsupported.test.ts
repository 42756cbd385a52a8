/*
 * Runs the retention of unreadable messages against a real conversation and message store, from
 * sealing a message to replaying it after an update. Raising the version in the start record plays
 * the part of an update, since maintenance reads the version from there. Notices are added by
 * queued jobs, so the tests wait for receiving to finish before they look at the chat. The last
 * two tests check the rules for the banner, retention times and placement, mostly as plain
 * functions with fixed times.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { PellamService } from '../../../../protos';
import { Data } from '../../../data/data';
import { UnsupportedMessageData } from '../../../data/unsupported_message';
import type { StartRecord } from '../../../shared/contract';
import { setStartRecord } from '../../../shared/start_record';
import { DURATION } from '../../../util/constants';
import { share } from '../../../util/testing/share';
import { loadKnownBlindedKeys } from '../../communities/blinded_ids';
import { ConvoHub } from '../../conversations/registry';
import { StoredMessages } from '../../messages/stored_messages';
import { type SentContent, seal } from '../../testing/connect_messenger';
import { startConversations } from '../../testing/start_conversations';
import { innerHandleSwarmContentMessage } from '../content/handle_content';
import { buildSwarmDecodedEnvelope, decryptStored } from '../decrypt';
import { waitForReceiving } from '../receiving_work';
import { getUnsupportedBannerState, unsupportedBannerState } from './banner';
import { runUnsupportedMessageMaintenance } from './replay';
import { UnsupportedMessages } from './retain';
import { retainedExpiryMs, unknownTypePlacement } from './retention_rules';

const { WEEKS, DAYS } = DURATION;
/**
 * Used both to create Alice's id and to seal her messages, so that the author of a message matches
 * her chat.
 */
const ALICE = 2;
/** A field that this version does not know: number 19 with the value 1. */
const FIELD_OF_NEWER_VERSION = Uint8Array.of(0x98, 1, 1);

const page = share(startConversations, 'end');
let alice: string;

// Alice's chat is made active and approved once for all tests, because notices are meant for
// visible chats.
beforeAll(async () => {
  await loadKnownBlindedKeys();
  alice = await page.makeId(ALICE);
  const convo = await ConvoHub.use().getOrCreateAndWait(alice, 'private');
  convo.setActiveAt(1);
  await convo.setDidApproveMe(true);
});
// The start record outlives a single test, and some tests raise the version, so each one starts
// again from 1.0.
beforeEach(() => setVersion('1.0'));

const setVersion = (version: string) => setStartRecord({ version } as StartRecord);

/** Encrypts a message with this content, and returns it as if it had arrived from our swarm. */
async function receive(content: SentContent) {
  const [rawData] = await seal(ALICE, page.accountId, [content]);
  const [decrypted] = (await decryptStored(page.accountId, [rawData])) ?? [];
  // The sent time also serves as storage time and as part of the hash, so messages sent at
  // different times get different hashes.
  const storedAtMs = decrypted!.envelope.timestampMs;
  return buildSwarmDecodedEnvelope({
    decrypted: decrypted!,
    messageHash: `hash ${storedAtMs}`,
    swarmOrigin: { swarmPublicKey: page.accountId, namespace: 0, rawData, storedAtMs },
    messageExpirationFromRetrieve: storedAtMs + 14 * DAYS,
  });
}

async function readChat() {
  const { messages } = await StoredMessages.getMessagesByConversation(alice);
  return messages.map(message => (message.isUnsupportedMessage() ? '?' : message.get('body')));
}

/**
 * Starts after id 0 and reads one page of at most 50 rows, so the count is exact only while the
 * tests retain fewer than that.
 */
const countKept = async () =>
  (await UnsupportedMessageData.getUnknownTypeUnsupportedMessagesToReprocess('', 0, 50)).length;

test('shows a notice in place of a message that only a newer version can read', async () => {
  const $unknowns = [FIELD_OF_NEWER_VERSION];
  const unknown = await receive({ $unknowns });
  const known = await receive({ $unknowns, dataMessage: { body: 'Hi' } });
  // The unknown message is delivered twice to show that a repeat adds neither a second notice nor
  // a second row. The known one also carries the new field, but its body can be read, so it
  // appears normally.
  for (const decodedEnvelope of [unknown, unknown, known]) {
    await innerHandleSwarmContentMessage({ decodedEnvelope });
    await waitForReceiving();
  }
  expect((await readChat()).sort()).toEqual(['?', 'Hi']);
  expect(await countKept()).toBe(1);

  // The new version can't read the message either. `reprocessRow` then returns before it touches
  // the notice, so the chat must look the same.
  setVersion('1.1');
  await runUnsupportedMessageMaintenance();
  expect((await readChat()).sort()).toEqual(['?', 'Hi']);
  const [placeholder] = (await StoredMessages.getMessagesBySenderAndSentAt([
    { source: alice, timestamp: unknown.sentAtMs },
  ]))!;
  // The row has no expiry of its own while a notice stands for it, so deleting the notice must
  // delete the row too.
  await Data.removeMessage(placeholder.id);
  expect(await countKept()).toBe(0);
});

// Each case leaves the state that an interrupted `removePlaceholder` would leave: nothing done,
// link removed, or link removed and notice deleted. Replay must end with exactly one readable
// message in all three.
test.each([
  ['without a crash', async () => {}],
  [
    'after a crash before the notice was deleted',
    (hash: string) => UnsupportedMessageData.setUnsupportedMessagePlaceholder(hash, null),
  ],
  [
    'after a crash when the notice was already deleted',
    async (hash: string, placeholderId: string) => {
      // Unlink first, as replay does. Deleting a notice that is still linked would delete the
      // retained message with it, and nothing would be left to replay.
      await UnsupportedMessageData.setUnsupportedMessagePlaceholder(hash, null);
      await Data.removeMessage(placeholderId);
    },
  ],
])('shows an unsupported message after an update that can read it, %s', async (name, crash) => {
  const body = `read ${name}`;
  const envelope = await receive({ dataMessage: { body } });
  // Calls the handler directly because this code can read the content, and the normal path would
  // store it as an ordinary message.
  await UnsupportedMessages.handleUnknownTypeMessage(
    envelope,
    PellamService.Content.decode(envelope.contentDecrypted),
  );
  await waitForReceiving();
  const found = { source: alice, timestamp: envelope.sentAtMs };
  const [placeholder] = (await StoredMessages.getMessagesBySenderAndSentAt([found])) ?? [];
  expect(placeholder.isUnsupportedMessage()).toBe(true);
  await crash(envelope.messageHash, placeholder.id);

  setVersion('2.0');
  // Two overlapping runs must not store the message twice; `allowOnlyOneAtATime` guards against
  // that.
  await Promise.all([runUnsupportedMessageMaintenance(), runUnsupportedMessageMaintenance()]);
  const messages = (await StoredMessages.getMessagesBySenderAndSentAt([found])) ?? [];
  expect(messages.map(message => message.get('body'))).toEqual([body]);
  expect(await countKept()).toBe(0);
});

test('asks the user to update, and not again for a week after the banner was closed', async () => {
  expect(getUnsupportedBannerState()).toBe('hidden');
  const item = { swarmPublicKey: page.accountId, namespace: 0, rawData: Uint8Array.of(0, 1) };
  const times = { storedAtMs: 1, expirationMs: 2 };
  await UnsupportedMessages.handleNewerFormatMessage({ ...item, ...times, hash: 'newer' });
  expect(getUnsupportedBannerState()).toBe('general');

  const dismissedAtMs = 1000;
  const shownFrom = dismissedAtMs + WEEKS;
  // The week after closing ends at `shownFrom`, inclusive: one millisecond earlier the banner is
  // still hidden. In the second row the other device's trigger is as old as the closing, so the
  // general text wins. In the third both are new, and 'otherDevice' takes precedence.
  for (const [triggeredAtMs, otherDeviceTriggeredAtMs, state] of [
    [shownFrom - 1, null, 'hidden'],
    [shownFrom, dismissedAtMs, 'general'],
    [shownFrom, shownFrom, 'otherDevice'],
  ] as const) {
    const times = { triggeredAtMs, otherDeviceTriggeredAtMs, dismissedAtMs };
    expect(unsupportedBannerState(times)).toBe(state);
  }
});

test('returns how long to retain an unreadable message and where to show its notice', () => {
  const storedAt = 1000;
  // A delete-after-send time wins over the swarm's expiry. One day is shorter than the usual
  // lifetime, so it counts as the sender's choice; 14 days is not, so the result is null, as it is
  // without an expiry.
  for (const [afterSendExpiresAtMs, serverExpiryMs, expected] of [
    [5000, storedAt + DAYS, 5000],
    [null, storedAt + DAYS, storedAt + DAYS],
    [null, storedAt + 14 * DAYS, null],
    [null, null, null],
  ]) {
    const times = { afterSendExpiresAtMs, serverTimestampMs: storedAt, serverExpiryMs };
    expect(retainedExpiryMs(times as Parameters<typeof retainedExpiryMs>[0])).toBe(expected);
  }
  const us = page.accountId;
  const group = `03${'a'.repeat(64)}`;
  // `groupPk` is passed in every case, so rows three to six also show that it is ignored outside
  // groups. A `syncTarget` that is a group id gives 'none', because only 05 ids are accepted.
  for (const [isGroupMessage, author, syncTarget, placement, threadId] of [
    [true, us, null, 'outgoing', group],
    [true, alice, null, 'incoming', group],
    [false, alice, null, 'incoming', alice],
    [false, us, alice, 'outgoing', alice],
    [false, us, group, 'none', null],
    [false, us, null, 'none', null],
  ] as const) {
    const message = { isGroupMessage, isFromUs: author === us, author, groupPk: group, syncTarget };
    expect(unknownTypePlacement(message)).toEqual({ placement, threadId });
  }
});
