/*
 * Checks the messages that the sibling modules build by encoding them to bytes, decoding these
 * again and comparing the result with plain objects. One table covers the encoded content and the
 * storage time, a second test verifies admin signatures with the public key, and a last table
 * covers arguments that constructors must refuse. The tables hold functions instead of messages,
 * because they are evaluated while tests are collected, before beforeAll has set sodium. The
 * function read does the decoding for the first two and also checks the timestamp.
 */
import isEqual from 'lodash/isEqual.js';
import Long from 'long';
import { beforeAll, expect, test } from 'vitest';
import { PellamService } from '../../../../protos';
import { keyPairOfSeed, ready } from '../../../../zuvodizu/crypto/keys';
import { getSodiumRenderer } from '../../../identity';
import { OutgoingUserProfile } from '../../../identity/outgoing_user_profile';
import type { GroupPubkeyType, PubkeyType } from '../../../shared/pub_key';
import type { LibSodiumWrappers } from '../../../util/sodium_utils';
import { toHex } from '../../../util/string';
import type { ContentMessageNoProfile } from './content_message';
import * as control from './control_messages';
import * as group from './group_updates';
import { ClosedGroupV2VisibleMessage, VisibleMessage } from './visible_messages';

const NOW = 1_700_000_000_000;
/**
 * In seconds, the unit of expireTimer, while NOW and the results of ttl() are in milliseconds.
 */
const DAY = 86_400;
/**
 * 14 * 86,400 * 1000 = 1,209,600,000 ms, the expected storage time wherever no shorter one
 * applies.
 */
const TWO_WEEKS = 14 * DAY * 1000;
/**
 * Spread first into the arguments of each valid message, so that a case can override a single
 * member, as the one with an empty dbMessageIdentifier does.
 */
const base = { createAtNetworkTimestamp: NOW, dbMessageIdentifier: 'id' };
/**
 * A prefix of two characters and 32 bytes in hex, 66 characters in all. Ids of groups differ by
 * the prefix 03.
 */
const member = `05${'ab'.repeat(32)}` as PubkeyType;
const groupPk = `03${'cd'.repeat(32)}` as GroupPubkeyType;
const inGroup = { ...base, groupPk };
const { UNKNOWN, DELETE_AFTER_READ, DELETE_AFTER_SEND } = PellamService.Content.ExpirationType;
const { PRE_OFFER, OFFER } = PellamService.CallMessage.Type;
const userProfile = new OutgoingUserProfile({ displayName: 'Ana', updatedAtSeconds: 5 });

/**
 * Set only in beforeAll. Code that runs at collection time must not read it, except inside a
 * function that is called later.
 */
let sodium: LibSodiumWrappers;
beforeAll(async () => {
  // The signing test calls keyPairOfSeed synchronously, so what its module has to load must be
  // there before the tests run.
  await ready;
  sodium = await getSodiumRenderer();
});

/** Decodes the message as a receiver does, and leaves out empty lists. */
function read(message: ContentMessageNoProfile) {
  // The timestamp is checked here for every message that is read, which keeps it out of the
  // expected objects.
  const { sigTimestamp, ...others } = toPlain(
    PellamService.Content.decode(message.plainTextBuffer()),
  );
  expect(sigTimestamp).toBe(String(NOW));
  return others;
}

// biome-ignore lint/suspicious/noExplicitAny: each message has its own members
function toPlain(value: unknown): any {
  // Must come before the object check, since a Long is an object and would be split into its
  // internal members. A string also keeps numbers above 2^53 exact, such as 9007199254740993.
  if (Long.isLong(value)) return value.toString();
  // Byte arrays stay as they are, because the signature test passes them on to sodium.
  if (typeof value !== 'object' || value === null || value instanceof Uint8Array) return value;
  if (Array.isArray(value)) return value.map(toPlain);
  // Decoded messages have an own empty list for each repeated field that was not sent, whereas
  // other unset fields exist only on the prototype and are not among the entries. Empty objects
  // stay, since a case expects memberLeftMessage to be {}.
  const members = Object.entries(value).filter(([, member]) => !isEqual(member, []));
  return Object.fromEntries(members.map(([name, member]) => [name, toPlain(member)]));
}

/**
 * Messages that can disappear send UNKNOWN explicitly if they have no type. Typing indicators and
 * receipts do not send the field at all, so their cases leave it out.
 */
const unknown = { expirationType: UNKNOWN };

// Each row has a name, a function that builds the message, the decoded content without its
// timestamp, and the storage time in milliseconds. For example, a delete-after-send timer of 60
// seconds gives 60,000, but a call keeps 300,000 despite its timer of a day.
test.each<[string, () => ContentMessageNoProfile, object, number]>([
  [
    'a plain text that does not disappear',
    () => new VisibleMessage({ ...base, body: 'hello', expireTimer: 0 }),
    { ...unknown, expirationTimer: 0, dataMessage: { body: 'hello' } },
    TWO_WEEKS,
  ],
  [
    'a message with all possible fields',
    () =>
      new VisibleMessage({
        ...base,
        userProfile,
        expirationType: 'deleteAfterSend',
        expireTimer: 60,
        attachments: [{ url: 'http://files.example/file/9007199254740993#p=1', size: 3 }],
        quote: { timestamp: 1234, author: member },
        preview: [{ url: 'https://zelto.example/', title: 'Zelto' }],
        communityInvitation: { url: 'https://c.example/room', name: 'room' },
        syncTarget: member,
      }),
    {
      expirationType: DELETE_AFTER_SEND,
      expirationTimer: 60,
      dataMessage: {
        profile: { displayName: 'Ana', lastProfileUpdateSeconds: '5' },
        attachments: [
          {
            url: 'http://files.example/file/9007199254740993#p=1',
            size: 3,
            deprecatedId: '9007199254740993',
          },
        ],
        quote: { id: '1234', author: member },
        preview: [{ url: 'https://zelto.example/', title: 'Zelto' }],
        communityInvitation: { url: 'https://c.example/room', name: 'room' },
        syncTarget: member,
      },
    },
    60_000,
  ],
  [
    'a delete-after-read message, which the swarm keeps for two weeks',
    () =>
      new control.ExpirationTimerUpdateMessage({
        ...base,
        expirationType: 'deleteAfterRead',
        expireTimer: 300,
      }),
    { expirationType: DELETE_AFTER_READ, expirationTimer: 300, dataMessage: { flags: 1 } },
    TWO_WEEKS,
  ],
  [
    'a call, which the swarm keeps for five minutes',
    () =>
      new control.CallMessage({
        ...base,
        type: PRE_OFFER,
        uuid: 'call',
        expirationType: 'deleteAfterSend',
        expireTimer: DAY,
      }),
    {
      expirationType: DELETE_AFTER_SEND,
      expirationTimer: DAY,
      callMessage: { type: PRE_OFFER, uuid: 'call' },
    },
    300_000,
  ],
  [
    'a typing indicator',
    () => new control.TypingMessage({ ...base, isTyping: true }),
    { typingMessage: { action: 1, timestamp: String(NOW) } },
    20_000,
  ],
  [
    'read receipts in the given order',
    () => new control.ReadReceiptMessage({ ...base, timestamps: [987654321, 123456789] }),
    { receiptMessage: { type: 1, timestamp: ['987654321', '123456789'] } },
    TWO_WEEKS,
  ],
  [
    'the response to a message request, with our profile',
    () => new control.MessageRequestResponse({ ...base, userProfile }),
    {
      messageRequestResponse: {
        isApproved: true,
        profile: { displayName: 'Ana', lastProfileUpdateSeconds: '5' },
      },
    },
    TWO_WEEKS,
  ],
  [
    'the request to the admins to remove us from a group',
    () => new group.GroupUpdateMemberLeftMessage(inGroup),
    { ...unknown, dataMessage: { groupUpdateMessage: { memberLeftMessage: {} } } },
    TWO_WEEKS,
  ],
])('encodes %s', (_, build, expected, ttl) => {
  const message = build();
  expect(read(message)).toEqual(expected);
  expect(message.ttl()).toBe(ttl);
});

// The expected texts are written out here and not taken from the classes, so a change of the
// signed format makes this test fail.
test('signs the changes of admins so that members can verify them with the id of the group', () => {
  // A fixed seed gives the same keys in every run.
  const { publicKey, secretKey } = keyPairOfSeed(new Uint8Array(32).fill(7));
  // The id of the group is its public key in hex after the prefix 03, which is why verifying with
  // publicKey amounts to verifying with the id.
  const signer = { groupPk: `03${toHex(publicKey)}` as GroupPubkeyType, secretKey, sodium };
  const { NAME } = PellamService.GroupUpdateInfoChangeMessage.Type;
  // Each row has the message, the name of its member in groupUpdateMessage, and the text that must
  // have been signed. The digit 1 after INFO_CHANGE and MEMBER_CHANGE is the wire number of the
  // type; addedWithHistory is signed with the number of ADDED.
  const cases: Array<[ContentMessageNoProfile, string, string]> = [
    [
      new group.GroupUpdateInfoChangeMessage({
        ...base,
        ...signer,
        typeOfChange: NAME,
        updatedName: 'A',
      }),
      'infoChangeMessage',
      `INFO_CHANGE1${NOW}`,
    ],
    [
      new group.GroupUpdateMemberChangeMessage({
        ...base,
        ...signer,
        typeOfChange: 'addedWithHistory',
        added: [member],
      }),
      'memberChangeMessage',
      `MEMBER_CHANGE1${NOW}`,
    ],
    [
      new group.GroupUpdateDeleteMemberContentMessage({
        ...base,
        ...signer,
        memberVessaIds: [member],
        messageHashes: ['h1', 'h2'],
      }),
      'deleteMemberContent',
      `DELETE_CONTENT${NOW}${member}h1h2`,
    ],
  ];
  for (const [message, name, text] of cases) {
    const { adminSignature } = read(message).dataMessage.groupUpdateMessage[name];
    expect(sodium.crypto_sign_verify_detached(adminSignature, text, publicKey)).toBe(true);
  }
});

// The first member of a row is both the name of the test and the text that the error must contain.
test.each<[string, () => unknown]>([
  [
    'Cannot set undefined createAtNetworkTimestamp or <=0',
    () => new VisibleMessage({ createAtNetworkTimestamp: 0, dbMessageIdentifier: '' }),
  ],
  [
    'Every message needs an non-empty dbMessageIdentifier',
    () => new VisibleMessage({ ...base, dbMessageIdentifier: '' }),
  ],
  [
    'sdps must be set unless this is a END_CALL type message',
    () => new control.CallMessage({ ...base, type: OFFER, uuid: 'call' }),
  ],
  [
    'expected referencedMessageTimestamp to be a finite >=0 number',
    () => new control.UnsendMessage({ ...base, author: member, referencedMessageTimestamp: 0 }),
  ],
  [
    'groupv2 message only support DaS and off Disappearing options',
    () =>
      new ClosedGroupV2VisibleMessage({
        chatMessageParams: { ...base, expirationType: 'deleteAfterRead' },
        destination: member,
      }),
  ],
  [
    'promoted members list cannot be empty',
    () =>
      new group.GroupUpdateMemberChangeMessage({
        ...inGroup,
        typeOfChange: 'promoted',
        added: [member],
        secretKey: new Uint8Array(64),
        sodium,
      }),
  ],
  [
    'adminSignature length should be 64 for ctx:"GroupUpdateInviteMessage"',
    () =>
      new group.GroupUpdateInviteMessage({
        ...inGroup,
        groupName: 'A',
        adminSignature: new Uint8Array(63),
        memberAuthData: new Uint8Array(100),
      }),
  ],
])('rejects invalid arguments: %s', (reason, build) => {
  // The function is passed without calling it, so that expect can catch what the constructor
  // throws.
  expect(build).toThrow(reason);
});
