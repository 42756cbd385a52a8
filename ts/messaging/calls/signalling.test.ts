/*
 * Checks how call ids and signals are written and read, without sending anything. Ids go to a UUID
 * and back, so one table covers both directions. Signals are bare objects cast to `never`, with
 * just the fields that the readers use.
 */
import { expect, test } from 'vitest';
import { PellamService } from '../../../protos';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { callIdOf, hasPhoneMark, readSignal, uuidOf } from './signalling';

const { Type } = PellamService.CallMessage;

// Negative ids are written in two's complement: -2n becomes 2^64 - 2, whose hex digits end in
// fffe.
test.each([
  [1n, '00000000-0000-0000-0000-000000000001'],
  [-1n, '00000000-0000-0000-ffff-ffffffffffff'],
  [-2n, '00000000-0000-0000-ffff-fffffffffffe'],
  [2n ** 63n - 1n, '00000000-0000-0000-7fff-ffffffffffff'],
  [-(2n ** 63n), '00000000-0000-0000-8000-000000000000'],
])('writes the call id %s as the UUID %s', (id, uuid) => {
  expect(uuidOf(id)).toBe(uuid);
  expect(callIdOf(uuid.toUpperCase())).toBe(id);
});

test.each([
  undefined,
  '',
  '00000001-0000-0000-0000-000000000001',
  '{00000000-0000-0000-0000-000000000001}',
])('callIdOf returns undefined for "%s"', uuid => {
  expect(callIdOf(uuid)).toBeUndefined();
});

test('reads call signals in all forms that other versions of the application send', () => {
  const blob = new Uint8Array([1, 2]);
  const sdps = [fromUInt8ArrayToBase64(blob)];
  const end = (...sdpMids: string[]) => readSignal({ type: Type.END_CALL, sdpMids } as never);
  // `readSignal` looks at the first mark alone, so `video` in second place leaves `isVideo` false.
  const offer = { type: Type.OFFER, sdps, sdpMids: ['dudizuz-phone:2', 'video'] } as never;
  expect(readSignal(offer)).toEqual({ type: 'offer', isVideo: false, blob });
  expect(hasPhoneMark(offer)).toBe(true);
  expect(hasPhoneMark({ sdpMids: ['dudizuz-phones'] } as never)).toBe(false);
  expect(readSignal({ type: Type.ANSWER, sdps: [] } as never)).toBeUndefined();
  // `toString` is compared with the stored names, not used as a property key, so it ends as
  // `normal`, like a missing mark.
  expect([end(), end('busy'), end('hangup:DECLINED:1'), end('hangup:toString:1')]).toEqual([
    { type: 'hangup', kind: 'normal' },
    { type: 'hangup', kind: 'busy' },
    { type: 'hangup', kind: 'declined' },
    { type: 'hangup', kind: 'normal' },
  ]);
});
