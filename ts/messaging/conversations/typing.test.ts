/*
 * Plays through typing in one direct chat on fake timers and records each indicator sent, as the
 * seconds since the start and the typing flag. The list `sent` grows through the whole test, so
 * the later steps prove that nothing was sent by checking that its length stays at 6.
 */
import { expect, test, vi } from 'vitest';
import { PellamService } from '../../../protos';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { share } from '../../util/testing/share';
import { handleTypingMessage } from '../receiving/content/receipts_and_typing';
import type { BaseDecodedEnvelope } from '../receiving/envelopes';
import type { TypingMessage } from '../sending/content/control_messages';
import { MessageQueue } from '../sending/queue/message_queue';
import { startConversations } from '../testing/start_conversations';
import { ConvoHub } from './registry';
import { clearTypingTimers, notifyTypingNoCommit, throttledBumpTyping } from './typing';

const page = share(startConversations, 'end');

test('sends and shows typing indicators, unless they are switched off', async () => {
  const send = vi.spyOn(MessageQueue.use(), 'sendTo1o1NonDurably').mockResolvedValue(1);
  await Storage.put(SettingsKey.settingsTypingIndicator, true);
  const carl = await ConvoHub.use().getOrCreateAndWait(await page.makeId(5), 'private');
  carl.setActiveAt(1);
  await carl.setIsApproved(true, false);
  vi.useFakeTimers();
  const start = Date.now();
  const sent: Array<[number, boolean]> = [];
  send.mockImplementation(async ({ message }) => {
    sent.push([Math.round((Date.now() - start) / 1000), (message as TypingMessage).isTyping]);
    return 1;
  });
  // Types once a second from 0 to 25, then stays silent for a minute. The refresh interval started
  // at 0 fires at 10, 20 and 30. Each keystroke restarts the 10-second pause, so the one at 25
  // ends the typing at 35.
  for (let second = 0; second <= 25; second += 1) {
    throttledBumpTyping(carl);
    vi.advanceTimersByTime(second < 25 ? 1000 : 60_000);
  }
  expect(sent).toEqual([
    [0, true],
    [10, true],
    [20, true],
    [30, true],
    [35, false],
  ]);

  // The throttle lets one of these three calls through, which sends the sixth indicator. Clearing
  // the timers then prevents both a refresh and a final "stopped" message.
  for (let key = 0; key < 3; key++) throttledBumpTyping(carl);
  clearTypingTimers(carl);
  vi.advanceTimersByTime(60_000);
  expect(sent).toHaveLength(6);

  notifyTypingNoCommit(carl, { isTyping: true, sender: carl.id });
  expect(carl.getConversationModelProps().isTyping).toBe(true);
  vi.advanceTimersByTime(15_000);
  expect(carl.getConversationModelProps().isTyping).toBeUndefined();
  vi.useRealTimers();

  // No indicator is sent to a blinded id, since it has no swarm.
  const member = await ConvoHub.use().getOrCreateAndWait(`15${'cd'.repeat(32)}`, 'private');
  // Active and approved like `carl`, so these two conditions cannot be what holds the indicator
  // back.
  member.setActiveAt(1);
  await member.setIsApproved(true, false);
  throttledBumpTyping(member);
  expect(sent).toHaveLength(6);

  await Storage.put(SettingsKey.settingsTypingIndicator, false);
  throttledBumpTyping(carl);
  const { STARTED } = PellamService.TypingMessage.Action;
  const typing = new PellamService.TypingMessage({ action: STARTED, timestamp: 1 });
  await handleTypingMessage({ source: carl.id, sentAtMs: 1 } as BaseDecodedEnvelope, typing);
  expect(sent).toHaveLength(6);
  expect(carl.getConversationModelProps().isTyping).toBeUndefined();
});
