/*
 * Tests the notification queue against a fake desk that records open notifications, counts sounds
 * and holds postponed updates until `settle` runs them. Each case opens its own queue, so nothing
 * carries over. Adding or clearing entries only schedules an update, so the tests call `settle`
 * before they look at the desktop. The preview and `close` update at once and are checked without
 * it.
 */
import { expect, test } from 'vitest';
import { NotificationQueue } from './notification_queue';
import type { NotificationSetting } from './notification_status';

const ANNA = {
  conversationId: 'a',
  messageId: '1',
  title: 'Anna',
  message: 'Hi',
  isExpiringMessage: false,
};
/**
 * Another conversation and message id give Ben a key of his own in the queue: "b,2," beside Anna's
 * "a,1,".
 */
const BEN = { ...ANNA, conversationId: 'b', messageId: '2', title: 'Ben', message: 'Lunch?' };

function openQueue(content: NotificationSetting = 'message') {
  const desk = {
    isFocused: false,
    sounds: 0,
    shown: [] as string[],
    tasks: [] as Array<() => Promise<void>>,
  };
  const queue = new NotificationQueue({
    isWindowFocused: () => desk.isFocused,
    readSettings: () => ({ content, hasSound: true }),
    show({ title, message }, conversationId) {
      const text = `${title} | ${message} | ${conversationId}`;
      desk.shown.push(text);
      // Closing removes the text from the list, so `shown` holds what is still open and not a
      // history.
      return { close: () => void desk.shown.splice(desk.shown.indexOf(text), 1) };
    },
    playSound: () => void desk.sounds++,
    isOutdated: async () => false,
    postpone: task => void desk.tasks.push(task),
  });
  /** Runs the postponed updates. Returns the notifications that the desktop shows afterwards. */
  const settle = async () => {
    // `splice(0)` empties the list before the first task runs, so a task that is postponed
    // meanwhile waits for the next call.
    for (const task of desk.tasks.splice(0)) await task();
    return desk.shown;
  };
  return { queue, desk, settle };
}

test.each<[NotificationSetting, string, string]>([
  ['message', 'Anna | Hi | a', 'New Messages | Most recent from Ben: Lunch? | b'],
  ['name', 'New Message | From: Anna | a', 'New Messages | Most recent from Ben | b'],
  ['count', 'Zelto App | New Message | a', 'Zelto App | New Messages | b'],
])('with the setting "%s", shows one notification for all messages', async (setting, one, two) => {
  const { queue, desk, settle } = openQueue(setting);
  queue.addNotification(ANNA);
  // The entry is kept while the queue is disabled, and `enable` then shows it without another call
  // to `addNotification`.
  expect(await settle()).toEqual([]);
  queue.enable();
  expect(await settle()).toEqual([one]);
  queue.addNotification(BEN);
  // The copy is a new object with the same key, so the queue ignores it.
  queue.addNotification({ ...BEN });
  expect(await settle()).toEqual([two]);
  const { sounds } = desk;
  queue.clearByMessageIds([BEN.messageId]);
  expect(await settle()).toEqual([one]);
  // Anna's entry was announced before, so showing it again after Ben's is cleared must play no
  // sound.
  expect(desk.sounds).toBe(sounds);
});

test.each<[NotificationSetting, string, string]>([
  ['message', ' | A request | a', 'New Messages | A request | a'],
  ['name', 'New Message | A request | a', 'New Messages | A request | a'],
  ['count', 'Zelto App | New Message | a', 'Zelto App | New Messages | a'],
])('with the setting "%s", shows no sender of message requests', async (setting, one, two) => {
  const { queue, settle } = openQueue(setting);
  const request = { ...ANNA, title: '', message: 'A request' };
  queue.enable();
  queue.addNotification(request);
  expect(await settle()).toEqual([one]);
  // The new message id makes this a second entry of the same conversation, which turns "New
  // Message" into "New Messages".
  queue.addNotification({ ...request, messageId: '2' });
  expect(await settle()).toEqual([two]);
});

test.each<[NotificationSetting, string]>([
  ['message', 'Anna | Incoming call from Anna | a'],
  ['name', 'Anna | Incoming call from Anna | a'],
  ['count', 'Zelto App | Incoming call | a'],
])('with the setting "%s", shows a ringing call instead of messages', async (setting, text) => {
  const { queue, settle } = openQueue(setting);
  const call = { ...ANNA, messageId: 'call', isCall: true, message: 'Incoming call from Anna' };
  queue.addNotification(call);
  queue.addNotification(BEN);
  // Just after the start, notifications of messages are delayed, but those of calls are not.
  expect(await settle()).toEqual([text]);
  queue.enable();
  // Enabling runs another update, but the text is the same and the call was already announced, so
  // the open notification stays. The call also wins over Ben's message, although that came later.
  expect(await settle()).toEqual([text]);
  queue.clearByMessageId('call');
  expect(await settle()).toHaveLength(1);
  expect((await settle())[0]).toMatch(/\| b$/);
});

test('while the window has the focus, shows only the example notification of the settings screen, and shows none while it closes', async () => {
  const { queue, desk, settle } = openQueue();
  queue.enable();
  desk.isFocused = true;
  queue.addNotification(ANNA);
  // An update during focus also empties the queue. That is why the same entry can be added again
  // below, where its key would otherwise count as a duplicate.
  expect(await settle()).toEqual([]);
  queue.addPreviewNotification(BEN);
  expect(desk.shown).toEqual(['Ben | Lunch? | b']);
  desk.isFocused = false;
  queue.addNotification(ANNA);
  // The title is "Anna" and not "New Messages", which shows that the example was not counted as a
  // message.
  expect(await settle()).toEqual(['Anna | Hi | a']);
  queue.close();
  expect(desk.shown).toEqual([]);
  // After `close`, even a call is turned away, although calls get through when the queue is merely
  // disabled.
  queue.addNotification({ ...ANNA, isCall: true });
  expect(await settle()).toEqual([]);
});
