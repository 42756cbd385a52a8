/*
 * Seals and opens each kind of encrypted message to check who can read it and whether changed,
 * forged or random input is refused. A table pairs a function that seals with the readers that try
 * the result, and one parameterized test runs its rows. Separate tests cover forgery inside a
 * group, lists with unreadable items, and attachment sizes. The people are shared variables that
 * `beforeAll` fills, so the table and the helpers look them up only while a test runs.
 */
import { beforeAll, expect, test } from 'vitest';
import { keysOpener, sealKeys } from '../group/keys_message';
import { makePerson, type Person } from '../testing/people';
import { Random } from '../testing/random';
import { areEqual, concat, toBytes, toHex, toText } from './bytes';
import { openConfig, sealConfig } from './config_message';
import { FORMAT } from './envelopes';
import { box, derive, ready } from './keys';
import { writeLetter } from './letter';
import { MultiEncryptWrapperNode } from './multi_encrypt';

/**
 * This lies above 2 ** 40, so it needs all six bytes in which a letter stores its time.
 */
const TIME = 1_800_000_000_123;
/**
 * The emoji takes two UTF-16 units but four bytes in UTF-8, so the text has 26 units and 28 bytes.
 * `padEnd(30)` counts units: it adds four spaces, which makes a group key of 32 bytes. That is why
 * the checks trim the end.
 */
const TEXT = 'a message with an emoji 🙂';
const GROUP_KEY = new Uint8Array(32).fill(77);

let alice: Person;
let bob: Person;
let carol: Person;
let group: Person;
let otherGroup: Person;

beforeAll(async () => {
  await ready;
  [alice, bob, carol, group, otherGroup] = [1, 2, 3, 4, 5].map(makePerson);
});

/** Decrypts a message and returns its text. Throws if that fails. */
type Open = (message: Uint8Array) => string;

interface Kind {
  seal: () => Uint8Array;
  /**
   * How each reader tries to open the message, by the reader's name. The first one must succeed. The others
   * must fail, except `ALSO_READERS`.
   */
  open: Record<string, Open>;
  /**
   * How many bytes of the message are meant for other recipients. Our reader does not notice if these are
   * changed.
   */
  bytesForOthers?: number;
}

/**
 * Vitest reads the row names while it collects the tests, before `beforeAll` has run. The people
 * are still undefined then, so a row must wrap each use of them in a function, such as `() =>
 * bob`.
 */
const KINDS: Record<string, Kind> = {
  'one-to-one': {
    seal: () => sealForBob(),
    open: {
      recipient: openAs(() => bob),
      'another recipient': openAs(() => carol),
      'the sender': openAs(() => alice),
    },
  },
  group: {
    seal: () => sealForGroup(),
    open: {
      member: openInGroup(() => group, GROUP_KEY),
      'a member with older keys too': openInGroup(() => group, new Uint8Array(32), GROUP_KEY),
      'another group': openInGroup(() => otherGroup, GROUP_KEY),
      'another key': openInGroup(() => group, new Uint8Array(32)),
      'no key': openInGroup(() => group),
    },
  },
  'many recipients': {
    // Carol's message comes first, so Bob's reader has to fail on her box before it reaches his
    // own. A box adds 24 bytes of nonce and 16 of tag, so hers has 40 + 9 = 49 bytes.
    seal: () =>
      MultiEncryptWrapperNode.multiEncrypt({
        messages: ['for Carol', TEXT].map(toBytes),
        recipients: [carol, bob].map(x25519KeyOf),
        ed25519SecretKey: alice.secretKey,
        domain: 'domain',
      }),
    bytesForOthers: 40 + 'for Carol'.length,
    open: {
      recipient: openOfMany(() => [alice, bob], 'domain'),
      'another recipient': openOfMany(() => [alice, group], 'domain'),
      'another sender': openOfMany(() => [carol, bob], 'domain'),
      'another domain': openOfMany(() => [alice, bob], 'other'),
    },
  },
  attachment: {
    // The readers below seal again just to get the key, which works because equal seed, data and
    // domain give an equal key.
    seal: () => sealAttachment().encryptedData,
    open: {
      'with its key': data => openAttachment(data, sealAttachment().encryptionKey),
      'with the key of another domain': data =>
        openAttachment(data, sealAttachment('profilePic').encryptionKey),
    },
  },
  config: {
    seal: () => sealConfig(alice.seed, 'contacts', toBytes(TEXT)),
    open: {
      'our own': openConfigOf(() => alice, 'contacts'),
      'another account': openConfigOf(() => bob, 'contacts'),
      'another kind': openConfigOf(() => alice, 'groups'),
    },
  },
  'group keys': {
    seal: () =>
      sealKeys(group.secretKey, {
        keys: [{ generation: 3, key: toBytes(TEXT.padEnd(30)) }],
        readers: [x25519KeyOf(bob)],
      }),
    // The message has a separate part for each reader. The last part is for the admins, so members don't
    // notice if its content or length is changed.
    bytesForOthers: 2 + 40 + 32,
    open: {
      reader: openGroupKeys(() => [group, bob, false]),
      admin: openGroupKeys(() => [group, carol, true]),
      'somebody else': openGroupKeys(() => [group, carol, false]),
      'another group': openGroupKeys(() => [otherGroup, bob, false]),
    },
  },
};

/** In each list `open` above, the first reader can open the message. Of the other readers, only these can. */
const ALSO_READERS = ['a member with older keys too', 'admin'];

test.each(Object.keys(KINDS))(
  'only the intended readers can open a message of the kind "%s", and changes are rejected',
  name => {
    const { seal, open, bytesForOthers = 0 } = KINDS[name];
    const message = seal();
    // The entries keep the order in which they were written, so the intended reader must stay
    // first in each `open`.
    const [[, openRightly], ...others] = Object.entries(open);
    expect(openRightly(message).trimEnd()).toBe(TEXT);
    for (const [who, openAsOther] of others) {
      if (ALSO_READERS.includes(who)) {
        expect(openAsOther(message).trimEnd(), who).toBe(TEXT);
      } else {
        expect(() => openAsOther(message), who).toThrow();
      }
    }
    // Flips the top bit of one byte at a time. In a one-to-one message this also hits the top bit
    // of the ephemeral X25519 key, which the key exchange ignores. That change is noticed only
    // because `accountKey` hashes the key's bytes as well.
    const unnoticed = [...message.keys()].filter(i => {
      const changed = Uint8Array.from(message);
      changed[i] ^= 0x80;
      return canRead(() => openRightly(changed));
    });
    // A higher count means that a change to our own part went unnoticed, a lower one that
    // `bytesForOthers` no longer fits the layout.
    expect(unnoticed.length).toBe(bytesForOthers);
    for (const noise of makeNoise(message)) {
      expect(() => openRightly(noise)).toThrow(Error);
    }
  },
);

test('members of a group cannot forge a message by another member, although all have the same key', () => {
  const letter = writeLetter(bob.secretKey, idBytesOf(group), TIME, toBytes(TEXT));
  // Wraps any letter as a group member could, since `box` needs only the shared key. Refusing a
  // forgery is then up to the checks on the letter itself.
  const seal = (changed: Uint8Array) => concat(FORMAT, box(derive(GROUP_KEY, 'message'), changed));
  const open = KINDS.group.open.member;
  // Shows that `seal` builds a readable message, so the failures below come from the changed
  // letters.
  expect(open(seal(letter))).toBe(TEXT);
  const inAlicesName = concat(alice.publicKey, letter.subarray(32));
  const toAnotherGroup = writeLetter(bob.secretKey, idBytesOf(otherGroup), TIME, toBytes(TEXT));
  const atAnotherTime = Uint8Array.from(letter);
  // The time follows the 32 bytes of the sender's key, so index 37 is its lowest byte. It goes
  // from 123 to 124, one millisecond later than what Bob signed.
  atAnotherTime[37]++;
  // The last letter ends after key, time and signature, 32 + 6 + 64 = 102 bytes. `unpad` throws
  // because no padded text is left.
  for (const forged of [inAlicesName, toAnotherGroup, atAnotherTime, letter.subarray(0, 102)]) {
    expect(() => open(seal(forged))).toThrow();
  }
});

test('decrypts a list of messages in its order, and skips unreadable ones', () => {
  const texts = ['one', '', 'three'];
  const { encryptedData } = MultiEncryptWrapperNode.encryptFor1o1(
    texts.map((text, i) => ({
      plaintext: toBytes(text),
      sentTimestampMs: TIME + i,
      recipientPubkey: bob.id,
      senderEd25519Seed: alice.seed,
    })),
  );
  // The empty item at index 1 is no message, so `hash 1` must be missing from the result. The
  // message with an empty text is valid and must be kept.
  const items = [encryptedData[0], new Uint8Array(0), encryptedData[1], encryptedData[2]];
  const opened = MultiEncryptWrapperNode.decryptFor1o1(
    items.map((envelopePayload, i) => ({ envelopePayload, messageHash: `hash ${i}` })),
    { ed25519PrivateKeyHex: toHex(bob.seed) },
  );
  expect(opened.map(({ messageHash }) => messageHash)).toEqual(['hash 0', 'hash 2', 'hash 3']);
  expect(
    opened.map(({ decodedEnvelope }) => toText(decodedEnvelope.contentPlaintextUnpadded)),
  ).toEqual(texts);
  expect(opened[1].decodedEnvelope).toMatchObject({
    vessaId: alice.id,
    envelope: { timestampMs: TIME + 1 },
  });
});

test('hides the size of attachments, and rejects large ones without `allowLarge`', () => {
  const seal = (size: number, allowLarge = false) =>
    MultiEncryptWrapperNode.attachmentEncrypt({
      allowLarge,
      seed: alice.seed,
      data: new Uint8Array(size).fill(1),
      domain: 'attachment',
    });
  for (const size of [0, 255, 256, 4095, 4096, 8191, 65_535, 1_000_000]) {
    const { encryptedData, encryptionKey } = seal(size);
    const { decryptedData } = MultiEncryptWrapperNode.attachmentDecrypt({
      encryptedData,
      decryptionKey: encryptionKey,
    });
    expect(decryptedData.length).toBe(size);
    expect(toHex(seal(size).encryptionKey)).toBe(toHex(encryptionKey));
    expect(areEqual(seal(size).encryptedData, encryptedData)).toBe(true);
  }
  expect(seal(1_000_000).encryptedData.length).toBe(seal(990_000).encryptedData.length);
  expect(seal(10_000_000).encryptedData.length).toBe(10_485_801);
  // `toThrow` searches the error's message for this string, so the error has to name the limit.
  // The rejected size, 10000001, would not match.
  expect(() => seal(10_000_001)).toThrow('10000000');
  expect(seal(10_000_001, true).encryptedData.length).toBeGreaterThan(10_000_001);
});

function sealForBob(): Uint8Array {
  return MultiEncryptWrapperNode.encryptFor1o1([
    {
      plaintext: toBytes(TEXT),
      sentTimestampMs: TIME,
      recipientPubkey: bob.id,
      senderEd25519Seed: alice.seed,
    },
  ]).encryptedData[0];
}

function sealForGroup(): Uint8Array {
  return MultiEncryptWrapperNode.encryptForGroup([
    {
      plaintext: toBytes(TEXT),
      sentTimestampMs: TIME,
      groupEd25519Pubkey: group.groupId,
      groupEncKey: toHex(GROUP_KEY),
      senderEd25519Seed: alice.seed,
    },
  ]).encryptedData[0];
}

function sealAttachment(domain = 'attachment') {
  const data = toBytes(TEXT);
  return MultiEncryptWrapperNode.attachmentEncrypt({
    allowLarge: false,
    seed: alice.seed,
    data,
    domain,
  });
}

function openAs(who: () => Person): Open {
  return envelopePayload => {
    // An unreadable message is left out of the result, so `opened` is undefined and the access
    // below throws. That is how a wrong reader fails here.
    const [opened] = MultiEncryptWrapperNode.decryptFor1o1([{ envelopePayload, messageHash: '' }], {
      ed25519PrivateKeyHex: toHex(who().seed),
    });
    return toText(opened.decodedEnvelope.contentPlaintextUnpadded);
  };
}

function openInGroup(which: () => Person, ...groupEncKeys: Uint8Array[]): Open {
  return envelopePayload => {
    const [opened] = MultiEncryptWrapperNode.decryptForGroup(
      [{ envelopePayload, messageHash: '' }],
      { ed25519GroupPubkeyHex: which().groupId, groupEncKeys },
    );
    return toText(opened.decodedEnvelope.contentPlaintextUnpadded);
  };
}

function openOfMany(who: () => [sender: Person, recipient: Person], domain: string): Open {
  return encoded => {
    const [sender, recipient] = who();
    return toText(
      MultiEncryptWrapperNode.multiDecryptEd25519({
        encoded,
        senderEd25519Pubkey: sender.publicKey,
        userEd25519SecretKey: recipient.secretKey,
        domain,
      }),
    );
  };
}

function openAttachment(encryptedData: Uint8Array, decryptionKey: Uint8Array): string {
  return toText(
    MultiEncryptWrapperNode.attachmentDecrypt({ encryptedData, decryptionKey }).decryptedData,
  );
}

function openConfigOf(who: () => Person, kind: string): Open {
  // `openConfig` returns null instead of throwing, so a wrong reader fails only if `toText` throws
  // for null.
  return message => toText(openConfig(who().seed, kind, message)!);
}

function openGroupKeys(who: () => [group: Person, reader: Person, isAdmin: boolean]): Open {
  return message => {
    const [ofGroup, reader, isAdmin] = who();
    // Carol is not among the readers of the sealed keys, so she can open them only when she also
    // gets the group's secret key.
    const open = keysOpener({
      publicKey: ofGroup.publicKey,
      secretKey: isAdmin ? ofGroup.secretKey : null,
      userSecretKey: reader.secretKey,
    });
    return toText(open(message).keys[0].key);
  };
}

function canRead(open: () => string): boolean {
  try {
    // A message that opens with a different text counts as unreadable, too.
    return open().trimEnd() === TEXT;
  } catch {
    return false;
  }
}

function* makeNoise(message: Uint8Array): Generator<Uint8Array> {
  const random = new Random(1);
  yield new Uint8Array(0);
  yield new Uint8Array(1_000_000);
  yield Uint8Array.from({ length: 1_000_000 }, () => random.below(256));
  for (let i = 0; i < 50; i++) {
    yield message.subarray(0, random.below(message.length));
  }
}

function x25519KeyOf({ id }: Person): Uint8Array {
  // Without the two digits of the prefix, the id is the X25519 key in hex. `Uint8Array.from`
  // copies it from the Buffer into a plain array.
  return Uint8Array.from(Buffer.from(id.slice(2), 'hex'));
}

function idBytesOf({ groupId }: Person): Uint8Array {
  // Keeps the prefix, because a letter's signature covers the destination with all its 33 bytes.
  return Uint8Array.from(Buffer.from(groupId, 'hex'));
}
