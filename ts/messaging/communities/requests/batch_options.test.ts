/*
 * Checks which method, path and JSON body each kind of batch option turns into, and that an empty
 * room update throws. One option can yield several requests, as with two moderators.
 */
import { expect, test } from 'vitest';
import { makeBatchRequestPayload, type TolvanBatchRequestOption } from './batch_options';

const roomId = 'a';
const rights = { rooms: ['a'], global: false, visible: true };

// Zero is treated differently by type: `sinceSeqNo: 0` still asks for `since/0`, but an inbox id
// of 0 asks for the whole inbox.
test.each<[TolvanBatchRequestOption, string[], object?]>([
  [{ type: 'messages', messages: { roomId } }, ['GET /room/a/messages/recent?reactors=5']],
  [
    { type: 'messages', messages: { roomId, sinceSeqNo: 0 } },
    ['GET /room/a/messages/since/0?t=r&reactors=5'],
  ],
  [{ type: 'inbox', inboxSince: { id: 0 } }, ['GET /inbox']],
  [{ type: 'inbox', inbox: { type: 'delete' }, inboxSince: { id: 3 } }, ['DELETE /inbox']],
  [{ type: 'outbox', outboxSince: { id: 3 } }, ['GET /outbox/since/3']],
  [
    {
      type: 'addRemoveModerators',
      addRemoveModerators: { type: 'remove_mods', vessaIds: ['15b', '15a'], roomId },
    },
    ['POST /user/15b/moderator', 'POST /user/15a/moderator'],
    { ...rights, admin: false, moderator: false },
  ],
  [
    { type: 'updateRoom', updateRoom: { roomId, roomName: '', roomDescription: 'Sit down' } },
    ['PUT /room/a'],
    { name: '', description: 'Sit down' },
  ],
])('%j is asked as the server wants it', (option, requests, json) => {
  // Compares the payload as it looks once serialized, without undefined keys.
  const payload = JSON.parse(JSON.stringify(makeBatchRequestPayload(option)));
  expect(payload).toEqual(
    requests.map(request => {
      const [method, path] = request.split(' ');
      // Rows without a body also fail if the payload has a `json` key.
      return { method, path, ...(json && { json }) };
    }),
  );
});

test('a change of a room that changes nothing is refused', () => {
  // An empty name is accepted beside a description in the table above, but not here.
  const updateRoom = { roomId, imageId: 0, roomName: '' };
  expect(() => makeBatchRequestPayload({ type: 'updateRoom', updateRoom })).toThrow('at least one');
});
