/*
 * Checks, with plain objects in place of conversations, how timer types and modes are converted,
 * how a timer is read from a received message, which start times a countdown may have, and how
 * timers are put into words. No page is started. Only the language is set beforehand, because the
 * last test compares English texts.
 */
import { beforeAll, expect, test } from 'vitest';
import { PellamService } from '../../../protos';
import { setInitialLocale } from '../../localization/shared';
import { NetworkTime } from '../../network/storage/network_time';
import {
  changeToDisappearingConversationMode,
  changeToDisappearingMessageType,
  checkForExpireUpdateInContentMessage,
  setExpirationStartTimestamp,
} from './rules';
import { TimerOptions } from './timer_options';

beforeAll(() => setInitialLocale('en'));

const person = { isMe: () => false, isClosedGroup: () => false };
const group = { ...person, isClosedGroup: () => true };
const ourselves = { ...person, isMe: () => true };

test('converts between the timer types of messages and of conversations; groups and note-to-self use delete-after-send', () => {
  expect(changeToDisappearingMessageType(person, 300)).toBe('deleteAfterRead');
  expect(changeToDisappearingMessageType(ourselves, 300, 'deleteAfterRead')).toBe(
    'deleteAfterSend',
  );
  expect(changeToDisappearingMessageType(person, 300, 'off')).toBe('unknown');
  // A timer of 0 outweighs the type, so the mode is "off" although the type is delete-after-send.
  expect(changeToDisappearingConversationMode(person, 'deleteAfterSend', 0)).toBe('off');
  expect(changeToDisappearingConversationMode(person, undefined, 60)).toBe('deleteAfterRead');
  expect(changeToDisappearingConversationMode(group, undefined, 60)).toBe('deleteAfterSend');
});

test("reads the timer of a received message, even if the message doesn't say when the timer starts", () => {
  const read = (expirationType: number, conversation: typeof person) =>
    checkForExpireUpdateInContentMessage(
      new PellamService.Content({ expirationType, expirationTimer: 60 }),
      conversation,
      9,
    );
  expect(read(0, person)).toEqual({
    expirationType: 'unknown',
    expirationTimer: 60,
    messageExpirationFromRetrieve: 9,
  });
  expect(read(3, person).expirationType).toBe('deleteAfterRead');
  // The content is the same as above, so here the kind of conversation decides the type.
  expect(read(3, group).expirationType).toBe('deleteAfterSend');
});

test('setExpirationStartTimestamp never returns a time in the future', () => {
  const now = NetworkTime.now();
  expect(setExpirationStartTimestamp('deleteAfterSend', now - 9)).toBe(now - 9);
  // A start 100 seconds ahead is replaced by the current time. The margin of ten seconds allows
  // for the time that has passed since `now` was read.
  expect(setExpirationStartTimestamp('deleteAfterRead', now + 99_999)).toBeLessThan(now + 9999);
  // On undefined, `startCountdown` returns false and leaves the message unchanged.
  expect(setExpirationStartTimestamp('deleteAfterRead', -5)).toBeUndefined();
  expect(setExpirationStartTimestamp('off', now)).toBeUndefined();
});

test('formats every timer that others may send', () => {
  const day = 86_400;
  const names = [0, -5, 14 * day, 90 * day].map(TimerOptions.getName);
  // A negative timer must still give a text, and 90 days, nearly 13 weeks, are shown as 4 weeks.
  expect(names).toEqual(['Off', '-5 seconds', '2 weeks', '4 weeks']);
  expect(TimerOptions.getAbbreviated(90 * day)).toBe('4w');
  expect(TimerOptions.DELETE_AFTER_SEND).toEqual([day / 2, day, 7 * day, 14 * day]);
});
