/*
 * Checks that room addresses survive the way from typed text to a parsed room, and from there to a
 * complete URL and a conversation id and back. A second table checks which URLs count as Zelto's
 * own server and how they are rewritten. That part depends on the global start record, so each
 * case sets its deployment before calling the code.
 */
import { expect, test } from 'vitest';
import type { Deployment } from '../../shared/deployment';
import { setStartRecord } from '../../shared/start_record';
import { OpenGroupUtils, parseOpenGroupV2 } from './addresses';
import { isVessaRunOpenGroup, moveToOurTolvanUrl } from './default_server';

const KEY = 'Ab'.repeat(32);

// Rows without a server URL must be rejected. Port 99999 fits the pattern but fails in the URL
// parser, while `localhost` fails the pattern because it has no dot.
test.each([
  ['https://chat.example/lounge', 'https://chat.example', 'lounge'],
  [' chat.example:8080/Lounge_1', 'http://chat.example:8080', 'Lounge_1'],
  ['http://Chat.Example:80/a-b', 'http://chat.example', 'a-b'],
  ['http://10.0.0.1/a', 'http://10.0.0.1', 'a'],
  ['http://localhost/a'],
  ['http://chat.example:99999/a'],
  [`http://chat.example/${'a'.repeat(65)}`],
  ['http://chat.example/a%20b'],
  ['javascript://chat.example/a'],
])('parseOpenGroupV2 reads or rejects %s', (address, serverUrl?: string, roomId?: string) => {
  const room = parseOpenGroupV2(`${address}?public_key=${KEY} `);
  // For rejected rows `serverUrl` is undefined, so the whole expected value is undefined, too.
  expect(room).toEqual(serverUrl && { serverUrl, roomId, serverPublicKey: KEY });
  if (!room) return;
  expect(parseOpenGroupV2(OpenGroupUtils.getCompleteUrlFromRoom(room))).toEqual(room);
  const id = OpenGroupUtils.getOpenGroupV2ConversationId(room.serverUrl, room.roomId);
  expect(OpenGroupUtils.getOpenGroupV2FromConversationId(id)).toEqual({ serverUrl, roomId });
});

test.each([
  ['http://ours.example:4433', 'https://ours.example'],
  ['https://ours.example:4433', 'https://ours.example:4433'],
  ['https://10.1.2.3:80', 'https://ours.example'],
  ['http://notours.example', 'http://notours.example'],
  ['http://ours.example.evil.example', 'http://ours.example.evil.example'],
])('moveToOurTolvanUrl(%s) returns %s', (given, joined) => {
  const deploy = (TOLVAN_LEGACY_IP: string) => {
    const deployment = { TOLVAN_DOMAIN: 'ours.example', TOLVAN_LEGACY_IP } as Deployment;
    setStartRecord({ deployment } as Parameters<typeof setStartRecord>[0]);
  };
  deploy('10.1.2.3');
  expect(moveToOurTolvanUrl(given)).toBe(joined);
  // If no legacy IP address is configured, only URLs with the domain belong to Zelto's community server.
  deploy('');
  // The domain must directly follow the slashes and end the host, so `notours.example` doesn't
  // count.
  expect(isVessaRunOpenGroup(given)).toBe(/\/ours.example(:\d+)?$/.test(given));
  expect(isVessaRunOpenGroup('')).toBe(false);
});
