/** Messages that try to freeze, fill or break the recipient's window. */
import type { SentContent } from './connect_messenger';

/**
 * `repeat` drops the fraction of its count, so the result is never longer than `length`. The 8
 * characters of the reversed file name, for example, are repeated 6250 times, which gives 50,000.
 */
const endless = (text: string, length = 50_000) => text.repeat(length / text.length);
const LINK = 'https://example.org/';
/**
 * The key has 64 hexadecimal digits. Each invitation case spreads this object and replaces a
 * single field, so that field alone decides whether the message is shown or dropped.
 */
const invitation = { url: `${LINK}room?public_key=${'ab'.repeat(32)}`, name: 'Room' };

/** Each message with the text that the chat shows of it, or undefined if the message is dropped. */
const CASES: Array<[SentContent, string | undefined]> = [
  [{ dataMessage: { body: endless('W') } }, endless('W', 20)],
  [{ dataMessage: { body: LINK, preview: [{ url: LINK, title: endless('W') }] } }, LINK],
  [{ dataMessage: { body: LINK, preview: Array(100).fill({ url: LINK, title: 'again' }) } }, LINK],
  [{ dataMessage: { preview: [{ url: LINK, title: 'without its link' }] } }, undefined],
  [
    {
      dataMessage: {
        attachments: [
          {
            url: `${LINK}file`,
            fileName: endless('\u202Egpj.exe'),
            contentType: endless('x/'),
            caption: endless('W'),
            width: 4_000_000_000,
            height: 1,
          },
        ],
      },
    },
    '',
  ],
  [{ dataMessage: { communityInvitation: { ...invitation, name: endless('W') } } }, ''],
  [{ dataMessage: { communityInvitation: { ...invitation, url: 'nowhere' } } }, undefined],
  [{ dataMessage: { communityInvitation: { ...invitation, name: '\u3164' } } }, undefined],
  [{ dataMessage: { body: 'unknown flags', flags: 6 } }, undefined],
  [
    {
      dataMessage: {
        body: 'profile of 2100',
        profile: { displayName: 'Eve', lastProfileUpdateSeconds: 4_102_444_800_000 },
      },
    },
    'profile of 2100',
  ],
  [
    {
      dataMessage: {
        body: 'long name',
        profile: { displayName: endless('\u202Egpj.'), lastProfileUpdateSeconds: 2 },
      },
    },
    'long name',
  ],
  [
    {
      dataMessage: {
        body: 'invisible name',
        profile: { displayName: '\u2800\u200B', lastProfileUpdateSeconds: 3 },
      },
    },
    'invisible name',
  ],
];

/**
 * Keeps the order of `CASES` and includes the messages that will be dropped, so all 12 can be sent
 * in one go.
 */
export const hostileMessages = CASES.map(([content]) => content);
/**
 * An undefined text becomes an empty array, which `flatMap` flattens away. The 12 cases therefore
 * give 8 texts, in the order of their messages, but an index here does not match the same index in
 * `hostileMessages`.
 */
export const shownOfHostileMessages = CASES.flatMap(([, text]) => text ?? []);
