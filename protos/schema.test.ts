/*
 * Compares the message classes with stored bytes, so that a schema change that alters the format
 * fails here. Each entry of `stored` pairs a name in storedMessages.json with a codec and the
 * message those bytes hold, and one test checks it in both directions. The other tests check the
 * setup in index.ts and the field scanner: zeros stay distinct from missing fields, an encoded
 * message owns its buffer, and `topLevelFieldNumbers` returns null for malformed input.
 */
import Long from 'long';
import { expect, test } from 'vitest';
import { PellamService, topLevelFieldNumbers, zeltostatus } from '.';
import storedBytes from './storedMessages.json';

/**
 * `zeltostatus` has a `ReceiptMessage` of its own, which the table names in full to keep the two
 * apart.
 */
const {
  AttachmentPointer,
  CallMessage,
  Content,
  DataExtractionNotification,
  DataMessage,
  GroupUpdateInfoChangeMessage,
  GroupUpdateMemberChangeMessage,
  ReceiptMessage,
  TypingMessage,
} = PellamService;

/**
 * Loose enough for one table to hold all the classes. A misspelled field is therefore no type
 * error, but shows as a difference from the stored bytes.
 */
type Codec = {
  encode(message: object): { finish(): Uint8Array };
  decode(data: Uint8Array): object;
};

/**
 * Unsigned, as `toEqual` also compares the `unsigned` flag of a `Long`: a signed one of the same
 * value would not match.
 */
const time = (ms: number) => Long.fromNumber(ms, true);
const bytes = (...values: number[]) => Uint8Array.from(values);

/**
 * The negative `deprecatedId` is a signed `Long`, unlike the values from `time`, so the sign of a
 * 64-bit field is covered too.
 */
const picture = {
  url: 'https://f/file/7#d',
  contentType: 'image/png',
  size: 100_000,
  fileName: 'a.png',
  flags: AttachmentPointer.Flags.VOICE_MESSAGE,
  caption: 'sun',
  width: 640,
  height: 480,
  key: bytes(1, 2),
  digest: bytes(3),
  deprecatedId: Long.fromNumber(-2),
};
/**
 * Shared by the chat message and the message request response, so a change here affects the bytes
 * of both.
 */
const profile = {
  displayName: 'Jane',
  profilePicture: 'https://f/file/8',
  lastProfileUpdateSeconds: time(1_700_000_000),
};

// What the bytes in storedMessages.json say. Every field is written, each with a value of its own,
// so that any changed number shows.
const stored: { name: keyof typeof storedBytes; codec: Codec; message: object }[] = [
  {
    name: 'chat message',
    codec: Content,
    message: {
      sigTimestamp: time(1_700_000_000_123),
      expirationType: Content.ExpirationType.DELETE_AFTER_SEND,
      expirationTimer: 3600,
      dataMessage: {
        profile,
        profileKey: bytes(9, 8),
        body: 'hello',
        attachments: [picture],
        quote: { id: time(1_600_000_000_000), author: '05aa' },
        preview: [{ url: 'https://p', title: 'Page', image: { url: 'https://f/file/9' } }],
        reaction: {
          id: time(1_500_000_000_000),
          author: '05bb',
          emoji: '👍',
          action: DataMessage.Reaction.Action.REMOVE,
        },
        communityInvitation: { url: 'https://c/room', name: 'Room' },
        syncTarget: '05cc',
        blocksCommunityMessageRequests: true,
        flags: DataMessage.Flags.EXPIRATION_TIMER_UPDATE,
      },
    },
  },
  {
    name: 'group updates',
    codec: PellamService.GroupUpdateMessage,
    message: {
      infoChangeMessage: {
        type: GroupUpdateInfoChangeMessage.Type.DISAPPEARING_MESSAGES,
        adminSignature: bytes(1),
        updatedName: 'Walkers',
        updatedExpiration: -1,
      },
      memberChangeMessage: {
        type: GroupUpdateMemberChangeMessage.Type.PROMOTED,
        memberVessaIds: ['05aa', '05bb'],
        adminSignature: bytes(2),
        historyShared: true,
      },
      memberLeftMessage: {},
      memberLeftNotificationMessage: {},
      inviteResponse: { isApproved: true },
      inviteMessage: {
        groupVessaId: '03aa',
        name: 'Readers',
        adminSignature: bytes(3),
        memberAuthData: bytes(4),
      },
      promoteMessage: { groupIdentitySeed: bytes(5), name: 'Singers' },
      deleteMemberContent: {
        memberVessaIds: ['05cc'],
        messageHashes: ['hash'],
        adminSignature: bytes(6),
      },
    },
  },
  {
    name: 'group update within a message',
    codec: Content,
    message: {
      dataMessage: { attachments: [], preview: [], groupUpdateMessage: { memberLeftMessage: {} } },
    },
  },
  {
    name: 'call message',
    codec: Content,
    message: {
      callMessage: {
        type: CallMessage.Type.END_CALL,
        sdps: ['b2ZmZXI='],
        sdpMLineIndexes: [0, 300],
        sdpMids: ['hangup:NORMAL:1'],
        uuid: '00000000-0000-0000-ffff-ffffffffffff',
      },
    },
  },
  {
    name: 'data extraction notice',
    codec: Content,
    message: {
      dataExtractionNotification: {
        type: DataExtractionNotification.Type.MEDIA_SAVED,
        timestamp: time(1_700_000_000_000),
      },
    },
  },
  {
    name: 'read receipt',
    codec: Content,
    message: {
      receiptMessage: {
        type: ReceiptMessage.Type.READ,
        timestamp: [time(987_654_321), time(123_456_789)],
      },
    },
  },
  {
    name: 'typing message',
    codec: Content,
    message: {
      typingMessage: { action: TypingMessage.Action.STOPPED, timestamp: time(1_700_000_000_000) },
    },
  },
  {
    name: 'unsend request',
    codec: Content,
    message: { unsendRequest: { timestamp: time(1_700_000_000_000), author: '05aa' } },
  },
  {
    name: 'message request response',
    codec: Content,
    message: { messageRequestResponse: { isApproved: true, profile, profileKey: bytes(7) } },
  },
  {
    name: 'status',
    codec: zeltostatus.StoryMessage,
    message: {
      textAttachment: {
        text: 'Hi',
        textStyle: zeltostatus.TextAttachment.TextStyle.CONDENSED,
        textForegroundColor: 0xfffbfbfb,
        textBackgroundColor: 0xff000000,
        color: 0xff688bd4,
        gradient: {
          startColor: 0xff19a9fa,
          endColor: 0xffffc369,
          angle: 180,
          colors: [0xff19a9fa, 0xffffc369],
          positions: [0, 0.33],
        },
      },
      fileAttachment: {
        cdnKey: 'https://f/file/10#d',
        contentType: 'image/jpeg',
        key: bytes(8),
        size: 200_000,
        width: 1600,
        height: 1200,
        caption: 'sea',
      },
      allowsReplies: false,
    },
  },
  {
    name: 'status view receipt',
    codec: zeltostatus.ReceiptMessage,
    message: {
      type: zeltostatus.ReceiptMessage.Type.VIEWED,
      timestamp: [time(1_700_000_000_000)],
    },
  },
];

test.each(stored)('decodes and encodes a stored $name as before', ({ name, codec, message }) => {
  const hex = storedBytes[name];
  // Equal bytes also demand the same order of fields, not just the same content.
  expect(toHex(codec.encode(message).finish())).toBe(hex);
  // Repeated fields without entries decode as empty arrays, which is why the group update within a
  // message lists `attachments` and `preview` as `[]`. Encoding writes nothing for them.
  expect(codec.decode(fromHex(hex))).toEqual(message);
});

test('distinguishes a written zero from a missing field', () => {
  const zeros = { sigTimestamp: 0, expirationType: 0, expirationTimer: 0 };
  const written = Content.decode(Content.encode(zeros).finish());
  const absent = Content.decode(Content.encode({}).finish());
  // `sigTimestamp` decodes to a `Long`, which `Number` turns into a plain 0.
  expect([Number(written.sigTimestamp), written.expirationType, written.expirationTimer]).toEqual([
    0, 0, 0,
  ]);
  // Null instead of 0 lets `hasDefinedProperty` tell the two cases apart, since it compares with
  // null.
  expect([absent.sigTimestamp, absent.expirationType, absent.expirationTimer]).toEqual([
    null,
    null,
    null,
  ]);
});

// Depends on the replaced `Writer.alloc`. A window into a shared block would have a `buffer`
// longer than itself.
test('the buffer of an encoded message contains nothing else', () => {
  const encoded = Content.encode({ expirationTimer: 5 }).finish();
  expect(encoded.buffer.byteLength).toBe(encoded.length);
});

// In the long example, 08 is field 1 with wire type 0, and 96 01 is its value. 1a is 26 = 3 * 8 +
// 2, so field 3 with a length, here two bytes. 98 01 is 152 = 19 * 8, a key that takes two bytes
// itself. The numbers keep the order of the bytes, and 19 appears twice. In the last row, ten
// bytes with the continuation bit use up the limit before the final 01 is read.
test.each([
  ['', []],
  ['0896011a02414279000000000000000015000000009801019a0100', [1, 3, 15, 2, 19, 19]],
  ['1a0541', null], // text cut short
  ['790000', null], // number cut short
  ['0b0c', null], // group
  ['0001', null], // field 0
  ['08ffffffffffffffffffff01', null], // endless number
])('returns the top-level fields of "%s"', (hex, numbers) => {
  expect(topLevelFieldNumbers(fromHex(hex))).toEqual(numbers);
});

function toHex(data: Uint8Array) {
  return Buffer.from(data).toString('hex');
}

/**
 * Copies into a plain `Uint8Array`, so that the decoder doesn't get Node's `Buffer` subclass.
 */
function fromHex(hex: string) {
  return Uint8Array.from(Buffer.from(hex, 'hex'));
}
