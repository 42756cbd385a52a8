/*
 * Checks how conversation rows are converted between the database and the application, what the
 * query analysis logs, and when undefined SQL parameters are refused. Log output goes to the
 * shared `lines` array instead of being ignored, so tests can also prove that nothing was logged.
 * The array and the environment variables are reset after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setLogAtLevel } from '../../util/logger';
import { openTemplateDatabase, type TemplateDatabase } from '../testing/template_database';
import {
  analyzeQuery,
  assertValidConversationAttributes,
  devAssertValidSQLPayload,
  formatRowOfConversation,
} from './database_utility';

let template: TemplateDatabase;
const lines: string[] = [];
setLogAtLevel((_level, ...args) => lines.push(args.join(' ')));

beforeEach(async () => {
  template = await openTemplateDatabase();
});

afterEach(() => {
  template.remove();
  vi.unstubAllEnvs();
  // Empties the array in place, because the log callback keeps pushing to this same one.
  lines.length = 0;
});

test('reads the database row of a conversation, fills empty columns with default values, and adds the unread count', () => {
  const { db } = template;
  db.exec(`INSERT INTO conversations(id, type) VALUES ('05friend', 'private')`);
  // The insert names only `id` and `type`, so columns without a default in the schema arrive as
  // null.
  const row = db.prepare('SELECT * FROM conversations').get() as Record<string, unknown>;
  expect(formatRowOfConversation(row, 'test', 3, true)).toMatchObject({
    id: '05friend',
    groupAdmins: [],
    members: [],
    isTrustedForAttachmentDownload: false,
    isApproved: false,
    left: false,
    markedAsUnread: false,
    lastMessage: null,
    triggerNotificationsFor: 'all',
    priority: 0,
    active_at: 0,
    expireTimer: 0,
    profileUpdatedSeconds: 0,
    expirationMode: 'off',
    unreadCount: 3,
    mentionedUs: true,
  });
  expect(formatRowOfConversation(undefined, 'test', 0, false)).toBeNull();
});

test.each([
  [{ members: '["12345","52345"]' }, { members: ['12345', '52345'] }],
  [{ members: '["1"]' }, { members: [] }],
  [{ groupAdmins: '{not a list}' }, { groupAdmins: [] }],
  [
    { isApproved: 1, didApproveMe: 0 },
    { isApproved: true, didApproveMe: false },
  ],
  [
    { isApproved: 'FALSE', priority: 'FALSE' },
    { isApproved: false, priority: 0 },
  ],
  [{ profileUpdatedSeconds: 'soon' }, { profileUpdatedSeconds: 0 }],
])('reads the stored values %j as %j', (stored, expected) => {
  // Text such as 'FALSE' is truthy in JavaScript, so a plain conversion to boolean would turn it
  // into true.
  expect(formatRowOfConversation(stored, 'test', 0, false)).toMatchObject(expected);
});

test('throws for unknown attributes when reading a conversation, and leaves them out when saving one', () => {
  const record = { id: '05friend', unreadCount: 4, not_valid: 1 };
  expect(() => formatRowOfConversation(record, 'test', 0, false)).toThrow(
    'formatRowOfConversation: an invalid key was given in the record: not_valid',
  );
  // Drops whatever the failed read has logged, so that the last check counts only the lines from
  // saving.
  lines.length = 0;
  expect(assertValidConversationAttributes(record)).toEqual({ id: '05friend' });
  // Exactly one line may appear: `unreadCount` is left out as well, but without a message of its
  // own.
  expect(lines).toEqual([expect.stringContaining('not_valid')]);
});

test('reports slow query plans without the contents of messages', () => {
  const query = 'SELECT * FROM messages WHERE json = $json';
  const run = () => analyzeQuery(template.db, query, { json: 'a secret' }).all();
  expect(run()).toEqual([]);
  expect(lines).toEqual([]);
  vi.stubEnv('ANALYZE_QUERIES', '1');
  run();
  const report = lines.join('\n');
  expect(report).toContain('PERFORMANCE WARNING');
  // The report gives only the type and length of a parameter: 'a secret' has 8 characters.
  expect(report).toContain('json (text of 8)');
  expect(report).not.toContain('secret');
});

test('throws for undefined parameters only in development', () => {
  const payload = { id: 1, name: undefined, type: undefined, left: null };
  // Outside development the same payload passes without an error.
  devAssertValidSQLPayload('items', payload);
  vi.stubEnv('NODE_APP_INSTANCE', 'devprod1');
  // Two undefined values select the plural 'params:'. `left` is not listed, because null is a
  // valid SQL value.
  expect(() => devAssertValidSQLPayload('items', payload)).toThrow(
    `unexpected type 'undefined' in SQL in payload for 'items' in params: name, type `,
  );
});
