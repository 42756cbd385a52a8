/**
 * Tests which calls ring and which are recorded as missed. Each missed call has one entry and one unread
 * mark.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { PellamService } from '../../../protos';
import { Data } from '../../data/data';
import {
  rememberZeltoAccount,
  signOutOfZeltoAccount,
} from '../../network/account_service/stored_sign_in';
import { type HttpAnswer, openHttp } from '../../network/page_http';
import { NetworkTime } from '../../network/storage/network_time';
import type { Deployment } from '../../shared/deployment';
import { listen } from '../../shared/events';
import { getStartRecord, setStartRecord } from '../../shared/start_record';
import { DURATION } from '../../util/constants';
import { share } from '../../util/testing/share';
import { addSingleIncomingMessage } from '../conversations/add_message';
import { BlockedNumberController } from '../conversations/blocked_contacts';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { delete1o1 } from '../conversations/remove/private_chat';
import { StoredMessages } from '../messages/stored_messages';
import { Notifications, openNotifications } from '../notifications/notifications';
import { waitForReceiving } from '../receiving/receiving_work';
import { MessageQueue } from '../sending/queue/message_queue';
import { startConversations } from '../testing/start_conversations';
import { calls, goOnRinging } from './call_engine';
import { CallManager } from './call_manager';
import { handleCallMessage } from './receive';
import { sendSignal, uuidOf } from './signalling';

const { OFFER, END_CALL } = PellamService.CallMessage.Type;
const HANGUP = 'hangup:NORMAL:1';
const TAKEN = 'hangup:ACCEPTED:1';

/**
 * Gives `vi.waitUntil` ten seconds instead of its default of one, because the awaited changes go
 * through the database or several requests.
 */
const PATIENCE = { timeout: 10_000 };
const REFUSAL = {
  status: 401,
  headers: new Headers(),
  // A getter, because a stream can be read only once: each access returns a fresh one, so the same
  // object can answer several requests.
  get body() {
    return new Blob(['{}']).stream();
  },
  text: async () => '{}',
};

const page = share(startConversations, 'end');
let ben: ConversationModel;
/**
 * Goes up before each test. An id must not be used again, because `handleCallMessage` drops
 * signals of a call that is already over.
 */
let callId = 0n;
let people = 1;
let rung: string[] = [];
let notices: string[] = [];
let canCall = true;

beforeAll(async () => {
  setStartRecord({ ...getStartRecord()!, deployment: {} as Deployment });
  for (const node of ['a', 'b']) NetworkTime.setLatestTimestampOffset(0, 'test', node);
  // Reads `canCall` at the time of the question, so a case can switch calls off after this setup
  // has run.
  const windowFunctions = { getCallMediaPermissions: () => canCall, drawAttention: () => {} };
  vi.stubGlobal('window', Object.assign(globalThis, windowFunctions));
  openNotifications(() => ({ close: () => {} }));
  // Notes who rang, once per event, so a call that rings twice shows up as two items and fails the
  // comparison in the cases.
  listen('callChanged', event => void (event.change === 'incomingCall' && rung.push(event.pubkey)));
  listen('notice', ({ id }) => void notices.push(id));
});

beforeEach(async () => {
  // Keeps messages off the network and lets tests look at what would have been sent. `afterEach`
  // removes the mock, so it is set again for each test.
  vi.spyOn(MessageQueue.use(), 'sendTo1o1NonDurably').mockResolvedValue(1);
  // Repeated for each test, since some cases sign out of the account.
  await rememberZeltoAccount('09123456789', 'token');
  // A new person for each test, so that blocking, deleting or unread marks of an earlier test
  // don't carry over.
  ben = await meet();
  ben.setActiveAt(1);
  await ben.setIsApproved(true);
  callId++;
  canCall = true;
  rung = [];
  notices = [];
});
afterEach(async () => {
  // A call left over from one test would otherwise still be the current one in the next.
  if (calls.current) calls.end(calls.current, 'acceptedElsewhere');
  // Has to come before the mocks are removed, so that work still under way meets the mocked queue
  // and not the real one.
  await waitForReceiving();
  vi.restoreAllMocks();
});

async function meet(): Promise<ConversationModel> {
  return ConvoHub.use().getOrCreateAndWait(await page.makeId(++people), 'private');
}

/**
 * Sends a signal through the same entry point as a real message, then waits for the work that
 * `handleCallMessage` starts without awaiting. `ageMs` moves the sending time into the past:
 * 100_000 makes the signal 100 seconds old.
 */
async function receive(author: string, type: number, mark: string, ageMs = 0): Promise<void> {
  const envelope = { getAuthor: () => author, sentAtMs: Date.now() - ageMs };
  const sdps = type === OFFER ? ['AQ=='] : [];
  const message = { type, uuid: uuidOf(callId), sdps, sdpMids: [mark] };
  handleCallMessage(envelope as never, message as never, { messageHash: '', expireDetails: null });
  await waitForReceiving();
}

const ring = (ageMs?: number) => receive(ben.id, OFFER, 'video', ageMs);
/**
 * Counts the entries of the current `ben` only, since the log also holds those of earlier tests.
 * On the way it checks that each entry is a missed video call and that the unread marks equal the
 * entries, so a count of 1 also proves one unread mark.
 */
const countMissed = async () => {
  const entries = await Data.getCallLogEntries();
  const missed = entries.filter(({ conversationId }) => conversationId === ben.id);
  expect(missed.every(({ type, media }) => type === 'missed-call' && media === 'video')).toBe(true);
  expect(ben.getConversationModelProps().unreadCount ?? 0).toBe(missed.length);
  return missed.length;
};

test('calls somebody although the disk is full', async () => {
  const full = new Error('the disk is full');
  vi.spyOn(ben, 'commit').mockRejectedValue(full);
  const end = vi.spyOn(calls, 'end');
  await CallManager.USER_callRecipient(ben.id);
  // The call may still end for another reason. What must not happen is that the failed `commit`
  // ends it.
  expect(end).not.toHaveBeenCalledWith(expect.anything(), 'failed', full);
});

/**
 * What a case expects after its `play`, a hang-up by the caller and a restart. Without `notice`,
 * no notice at all may appear.
 */
interface Case {
  name: string;
  play: () => Promise<unknown>;
  rings: boolean;
  missed: number;
  notice?: string;
}

const forgetAccount = () => signOutOfZeltoAccount();
/**
 * Imitates a restart: the current call is dropped without being ended, so nothing records it, and
 * `goOnRinging` has to pick it up from what was stored. `missedSignal` stands for the messages
 * that arrive while the application was not running.
 */
const restart = (missedSignal = async () => {}) => {
  calls.current?.setLimit(undefined);
  calls.current = undefined;
  return goOnRinging(missedSignal);
};

test.each<Case>([
  { name: 'a call that the caller ends', play: ring, rings: true, missed: 1 },
  {
    name: 'a call from a stranger',
    play: async () => {
      await ben.setIsApproved(false);
      await ring();
    },
    rings: false,
    missed: 0,
  },
  {
    name: 'a call from somebody who is blocked',
    play: async () => {
      await BlockedNumberController.block(ben.id);
      await ring();
    },
    rings: false,
    missed: 0,
  },
  {
    name: 'a call from a stranger while calls are switched off',
    play: async () => {
      canCall = false;
      await ben.setIsApproved(false);
      await ring();
    },
    rings: false,
    missed: 0,
  },
  {
    name: 'a call while calls are switched off',
    play: async () => {
      canCall = false;
      await ring();
    },
    rings: false,
    missed: 1,
    notice: 'missedCallPermission',
  },
  {
    name: 'a call that another device has taken, while calls are switched off here',
    play: async () => {
      canCall = false;
      // Both signals are handed over before either is finished, the offer first. The news from the
      // other device thus arrives while this one is still deciding what to do with the call.
      await Promise.all([ring(), receive(page.accountId, END_CALL, TAKEN)]);
    },
    rings: false,
    missed: 0,
  },
  {
    name: 'a call that comes late, after another device has taken it',
    play: () => Promise.all([ring(100_000), receive(page.accountId, END_CALL, TAKEN)]),
    rings: false,
    missed: 0,
  },
  {
    name: 'a call while this computer is signed out of the account service',
    play: async () => {
      await forgetAccount();
      await ring();
    },
    rings: false,
    missed: 1,
    notice: 'dudizuzCallRelays',
  },
  {
    name: 'a call while the account service signs this computer out',
    // The call rings first and ends by itself once the refusal with status 401 is noticed, hence
    // the wait for `calls.current` to go. Afterwards requests fail as if offline, so that later
    // tests don't get the refusal.
    play: async () => {
      openHttp(async () => REFUSAL as HttpAnswer);
      await ring();
      await vi.waitUntil(() => !calls.current, PATIENCE);
      openHttp(() => Promise.reject(new Error('No network')));
    },
    rings: true,
    missed: 1,
    notice: 'dudizuzCallRelays',
  },
  { name: 'a call that comes late', play: () => ring(100_000), rings: false, missed: 1 },
  {
    name: 'a call of an hour ago',
    // Unlike the call that is 100 seconds late, this offer is older than
    // `TTL_DEFAULT.CALL_MESSAGE`. `handleCallMessage` drops it, so not even an entry remains.
    play: () => ring(DURATION.HOURS),
    rings: false,
    missed: 0,
  },
  {
    name: 'a call that another device takes',
    play: async () => {
      await ring();
      await receive(page.accountId, END_CALL, TAKEN);
    },
    rings: true,
    missed: 0,
  },
  {
    name: 'a call that ends here before we learn that another device has taken it',
    // The hang-up comes first and records a missed call. The later news has to take that entry
    // away again, which is polled for until the count is 0.
    play: async () => {
      await ring();
      await receive(ben.id, END_CALL, HANGUP);
      await receive(page.accountId, END_CALL, TAKEN);
      await vi.waitUntil(async () => (await countMissed()) === 0, PATIENCE);
    },
    rings: true,
    missed: 0,
  },
  {
    name: 'a call from somebody who is blocked while it rings',
    play: async () => {
      await ring();
      await BlockedNumberController.block(ben.id);
      // Checked before the hang-up that follows each case, to show that blocking itself ends the
      // call.
      expect(calls.current).toBeUndefined();
    },
    rings: true,
    missed: 1,
  },
  {
    name: 'a call from somebody who is deleted while it rings',
    play: async () => {
      await ring();
      await delete1o1(ben.id, { justHidePrivate: false, keepMessages: false });
      expect(calls.current).toBeUndefined();
    },
    rings: true,
    missed: 0,
  },
  {
    name: 'a call that rings on after a restart',
    play: async () => {
      await ring();
      // Forgets the ringing before the restart, so that only ringing after it counts.
      rung = [];
      await restart();
    },
    rings: true,
    missed: 1,
  },
  {
    name: 'a call that the caller ended before a restart',
    play: async () => {
      await ring();
      rung = [];
      // The hang-up is delivered during the restart, before the call may ring again. It must stay
      // silent but still leave one entry.
      await restart(() => receive(ben.id, END_CALL, HANGUP));
    },
    rings: false,
    missed: 1,
  },
])('$name: rings: $rings, missed calls: $missed', async ({ play, rings, missed, notice }) => {
  await play();
  expect(rung).toEqual(rings ? [ben.id] : []);
  // Ends the calls that still ring. Where the call is already over, this is a late signal that
  // must change nothing.
  await receive(ben.id, END_CALL, HANGUP);
  expect(calls.current).toBeUndefined();
  // Another restart must not record the same call a second time, so the entries are counted only
  // after it.
  await restart();
  await waitForReceiving();
  expect(await countMissed()).toBe(missed);
  expect(notices).toEqual(notice ? [notice] : []);
});

test('if the application ends while a call rings, records the call once as missed, at the time when it began to ring', async () => {
  const now = Date.now();
  const clock = vi.spyOn(Date, 'now').mockReturnValue(now);
  await ring();
  // Moves the clock on by a day. `addMissedCall` takes the earlier of the current time and the
  // start of the call, so the entry must still carry `now`. The second restart shows that the call
  // is not recorded again.
  clock.mockReturnValue(now + DURATION.DAYS);
  await restart();
  await restart();
  expect(await countMissed()).toBe(1);
  const [{ at }] = await Data.getCallLogEntries(1);
  expect(at).toBe(now);
});

test('calling back marks missed calls as read, but not if there are unread texts as well', async () => {
  const missACall = async () => {
    await ring();
    await receive(ben.id, END_CALL, HANGUP);
    // The next call needs a new id, since the hang-up has ended this one.
    callId++;
  };
  const callBack = async () => {
    await CallManager.USER_callRecipient(ben.id);
    if (calls.current) calls.end(calls.current, 'hungUpHere');
  };
  const countUnread = () => ben.getConversationModelProps().unreadCount ?? 0;
  await missACall();
  await missACall();
  expect(countUnread()).toBe(2);
  await callBack();
  // Polled, because the marks may only change after the call back has returned.
  await expect.poll(countUnread).toBe(0);

  await missACall();
  await addSingleIncomingMessage(ben, { source: ben.id, body: 'Call me', sent_at: Date.now() });
  await callBack();
  const unread = await StoredMessages.getUnreadByConversation(ben.id, Date.now());
  // The first two calls are already read, which leaves the third missed call and the text: 1 + 1 =
  // 2. The text alone keeps `markMissedCallsRead` from marking anything.
  expect(unread).toHaveLength(2);
});

test('shows a notification for an unanswered call, and does not end the call on our other devices', async () => {
  const notify = vi.spyOn(Notifications, 'addNotification');
  await ring();
  // Forgets what was shown for the ringing itself, so that exactly one notification, the one about
  // the missed call, may follow.
  notify.mockClear();
  await CallManager.USER_rejectIncomingCallRequest(ben.id, { isUnanswered: true });
  await waitForReceiving();
  expect(notify.mock.calls).toMatchObject([[{ conversationId: ben.id }]]);
  const sent = vi.mocked(MessageQueue.use().sendTo1o1NonDurably).mock.calls;
  // The hang-up has to be of the kind "declined". A normal one would also end the call if one of our other
  // devices has just answered it.
  expect(
    sent.map(([{ pubkey, message }]) => [pubkey.key, message.contentProto().callMessage?.sdpMids]),
  ).toEqual([[ben.id, ['hangup:DECLINED:1']]]);
  expect(await countMissed()).toBe(1);
});

test('shows only an error, without the goodbye screen, if a call never reached the other side', async () => {
  // Listens before the call starts, so that its end cannot be missed.
  const end = new Promise(resolve => {
    const stop = listen('callChanged', event => {
      if (event.change !== 'endCall') return;
      stop();
      resolve(event.goodbye);
    });
  });
  calls.start(ben.id, false);
  expect(await end).toBeUndefined();
  expect(notices).toEqual(['callFailed']);
});

test('does not send the offer of a call once the caller has hung up', async () => {
  const offer = { type: 'offer', isVideo: false, blob: new Uint8Array(1) } as const;
  await sendSignal(ben.id, callId, offer, () => false);
  // One message still goes out although the last argument returns false from the start. A second
  // one would mean that the offer had followed.
  expect(MessageQueue.use().sendTo1o1NonDurably).toHaveBeenCalledOnce();
});

test('the entries of calls disappear like the messages of their chat', async () => {
  const seconds = 60;
  // The chat counts from reading, but entries of calls count from the call itself: with 60
  // seconds, each expires one minute after its own `at`.
  ben.setExpirationArgs({ mode: 'deleteAfterRead', expireTimer: seconds });
  await CallManager.USER_callRecipient(ben.id);
  // Ends the outgoing call, so that the incoming one finds no other call going on.
  if (calls.current) calls.end(calls.current, 'hungUpHere');
  await ring();
  await CallManager.USER_acceptIncomingCallRequest(ben.id);

  const entries = await Data.getCallLogEntries(2);
  // Sorted, because both entries can have almost the same time and their order doesn't matter
  // here.
  expect(entries.map(({ type }) => type).sort()).toEqual(['answered-a-call', 'started-call']);
  for (const { id, at } of entries) {
    const message = await StoredMessages.getMessageById(id);
    expect(message?.getExpiresAt()).toBe(at + seconds * DURATION.SECONDS);
  }
});
