/*
 * Checks the English sentences that describe messages and group changes, using conversations from
 * the registry. The setup makes an account for the user and four other ids, gives two of these a
 * nickname and creates a group, and the tests share this state. Texts about members are built from
 * lists of ids, mentions are replaced within a string, and the last test reads the text of message
 * models that exist only in memory. The second test adds display names for the user and Ana, yet
 * the texts after it still expect "You" and the nickname.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { tStrippedWithObj } from '../../../localization/locale_tools';
import { setInitialLocale } from '../../../localization/shared';
import type { MessageAttributes } from '../../../shared/message_records';
import { ConvoHub } from '../../conversations/registry';
import { VessaDisplayNameOnlyPrivate } from '../../profiles/profile_changes';
import { type StartedConversations, startConversations } from '../../testing/start_conversations';
import { MessageModel } from '../message';
import {
  getJoinedGroupUpdateChangeStr,
  getKickedGroupUpdateStr,
  getPromotedGroupUpdateChangeStr,
} from './group_changes';
import { publishMentions } from './mentions';

/**
 * "03" and 64 hexadecimal digits make 66 characters. The setup gives the group no name, and the
 * row about a failed attempt to leave relies on that: it expects "Unknown" in place of a name.
 */
const GROUP = `03${'ab'.repeat(32)}`;

let page: StartedConversations;
let us: string;
let ana: string;
let ben: string;
let others: string[];

beforeAll(async () => {
  setInitialLocale('en');
  page = await startConversations();
  us = page.accountId;
  // `others` keeps the order in which the ids were made, because only a copy of it is sorted
  // below.
  others = await Promise.all([2, 3, 4, 5].map(page.makeId));
  // Sort the ids, because the texts name the members in this order.
  [ana, ben] = [...others].sort();
  for (const [id, name] of [
    [ana, 'Ana'],
    [ben, 'Ben'],
  ]) {
    const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
    // These nicknames differ from the display names that the second test sets, so a text reveals
    // which of the two was used.
    await convo.setNickname(name);
  }
  await ConvoHub.use().getOrCreateAndWait(GROUP, 'groupv2');
});
afterAll(() => page.end());

test('texts about changes of members contain the name of the first member and the number of the others', () => {
  // In the last three functions, the first flag chooses between "invited to join" and "joined",
  // and the second adds the sentence about the chat history.
  const describe = [
    getKickedGroupUpdateStr,
    getPromotedGroupUpdateChangeStr,
    (ids: string[]) => getJoinedGroupUpdateChangeStr(ids, true, false),
    (ids: string[]) => getJoinedGroupUpdateChangeStr(ids, true, true),
    (ids: string[]) => getJoinedGroupUpdateChangeStr(ids, false, false),
  ];
  // The user comes first and a repeated id counts once, so [us, us] gives just "You". Five ids
  // give "You and 4 others", and four without the user give "Ana and 3 others". [ben, ana] is in
  // the wrong order on purpose, and still gives "Ana and Ben". An empty list falls back to "Group
  // updated".
  const concerned = [[us, us], [us, ana], [us, ...others], [ana], [ben, ana], others, []];
  const texts = describe.map(build => concerned.map(ids => tStrippedWithObj(build(ids))));
  expect(texts).toMatchInlineSnapshot(`
    [
      [
        "You were removed from the group.",
        "You and Ana were removed from the group.",
        "You and 4 others were removed from the group.",
        "Ana was removed from the group.",
        "Ana and Ben were removed from the group.",
        "Ana and 3 others were removed from the group.",
        "Group updated",
      ],
      [
        "You were promoted to Admin.",
        "You and Ana were promoted to Admin.",
        "You and 4 others were promoted to Admin.",
        "Ana was promoted to Admin.",
        "Ana and Ben were promoted to Admin.",
        "Ana and 3 others were promoted to Admin.",
        "Group updated",
      ],
      [
        "You were invited to join the group.",
        "You and Ana were invited to join the group.",
        "You and 4 others were invited to join the group.",
        "Ana was invited to join the group.",
        "Ana and Ben were invited to join the group.",
        "Ana and 3 others were invited to join the group.",
        "Group updated",
      ],
      [
        "You were invited to join the group. Chat history was shared.",
        "You and Ana were invited to join the group. Chat history was shared.",
        "You and 4 others were invited to join the group. Chat history was shared.",
        "Ana was invited to join the group. Chat history was shared.",
        "Ana and Ben were invited to join the group. Chat history was shared.",
        "Ana and 3 others were invited to join the group. Chat history was shared.",
        "Group updated",
      ],
      [
        "You joined the group.",
        "You and Ana joined the group.",
        "You and 4 others joined the group.",
        "Ana joined the group.",
        "Ana and Ben joined the group.",
        "Ana and 3 others joined the group.",
        "Group updated",
      ],
    ]
  `);
});

test('publishMentions returns the names that people have given themselves, and neither nicknames nor ids', async () => {
  const names = [
    [us, 'Amaka'],
    [ana, 'Anastasia'],
  ];
  for (const [id, displayName] of names) {
    const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
    const change = { convo, displayName, profileUpdatedAtSeconds: 1 };
    await new VessaDisplayNameOnlyPrivate(change).applyChangesIfNeeded();
  }
  // Ben has only a nickname, which must not leave the device in a published text, so he becomes
  // "Unknown". The last id has no name at all. This needs `others[3]` to be a different id than
  // `ana`, who has a display name by now.
  const text = `@${us} and @${ana}, ask @${ben} or @${others[3]}`;
  expect(publishMentions(text)).toBe('@Amaka and @Anastasia, ask @Unknown or @Unknown');
});

// The fields are wrapped in functions because the table is evaluated before `beforeAll` runs, when
// `us`, `ana` and `ben` are still undefined.
test.each<[string, () => Partial<MessageAttributes>, string]>([
  [
    'mentioned people by their names',
    () => ({ conversationId: ana, body: `@${us}, ask @${ben} or @${us}` }),
    '@You, ask @Ben or @You',
  ],
  ['the author first in a group', () => ({ source: ana, body: 'hello' }), 'Ana: hello'],
  ['files without a text', () => ({ attachments: [{}, {}] }), 'Media message'],
  ['an empty message', () => ({}), ''],
  [
    'an invitation instead of the text beside it',
    () => ({ body: 'x', groupInvitation: { url: 'https://c.example/r', name: 'r' } }),
    '😎 Community Invitation',
  ],
  [
    'an answered call',
    () => ({ conversationId: ana, callNotificationType: 'answered-a-call' }),
    'Ana called you',
  ],
  [
    'a changed timer',
    () => ({
      source: ana,
      expirationTimerUpdate: {
        expirationType: 'deleteAfterSend',
        expireTimer: 86_400,
        source: ana,
      },
    }),
    'Ana has set messages to disappear 1 day after they have been sent.',
  ],
  [
    'a failed attempt to leave',
    () => ({ interactionNotification: { interactionType: 'leave', interactionStatus: 'error' } }),
    'Failed to leave Unknown',
  ],
  [
    'invitations that are being sent',
    () => ({ type: 'outgoing', source: us, group_update: { joined: [ana, ben] } }),
    'Sending invites',
  ],
  [
    'invitations that have been sent',
    () => ({ type: 'outgoing', source: us, sent: true, group_update: { joined: [ana, ben] } }),
    'Ana and Ben were invited to join the group.',
  ],
  [
    'a single id, as older versions stored it',
    () => ({ group_update: { kicked: ana as never } }),
    'Ana was removed from the group.',
  ],
])('describes %s', (_, getFields, text) => {
  // The fields of a row come last, so they replace these defaults. Without its own
  // `conversationId`, a row describes a message in the group, where a plain text starts with its
  // author.
  const fields: Partial<MessageAttributes> = { type: 'incoming', source: ben, ...getFields() };
  expect(new MessageModel({ conversationId: GROUP, ...fields }).getNotificationText()).toBe(text);
});
