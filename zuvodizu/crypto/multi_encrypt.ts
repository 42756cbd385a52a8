/** Encrypts and decrypts whole batches of messages for the application. */
import { openAttachment, sealAttachment } from './attachments';
import { fromHex } from './bytes';
import { padPost, sealForInbox, unpadPost } from './community';
import { accountOpener, groupOpener, sealForAccount, sealForGroup } from './envelopes';
import { keyOfId } from './ids';
import { keyPairOfSeed } from './keys';
import type { Letter } from './letter';
import { openerFromMany, sealForMany } from './many_recipients';

/**
 * Input that the sealing methods for accounts, groups and community inboxes share. The inbox
 * method doesn't pass `sentTimestampMs` on, so the value has no effect there.
 */
interface Outgoing {
  plaintext: Uint8Array;
  sentTimestampMs: number;
  /** 32 bytes. */
  senderEd25519Seed: Uint8Array;
}

interface Incoming {
  envelopePayload: Uint8Array;
  messageHash: string;
}

export interface DecryptedMessage {
  messageHash: string;
  decodedEnvelope: {
    /** The sender's account id. */
    vessaId: string;
    contentPlaintextUnpadded: Uint8Array;
    envelope: { timestampMs: number };
  };
}

export const MultiEncryptWrapperNode = {
  // The results have the same order and number as `items`, so a caller can match them by index.
  // The key pair is derived again for each item, because each one carries its own sender seed.
  encryptFor1o1(items: (Outgoing & { recipientPubkey: string })[]) {
    return encryptEach(items, item =>
      sealForAccount(
        keyPairOfSeed(item.senderEd25519Seed).secretKey,
        keyOfId(item.recipientPubkey, '05'),
        item.sentTimestampMs,
        item.plaintext,
      ),
    );
  },

  encryptForGroup(items: (Outgoing & { groupEd25519Pubkey: string; groupEncKey: string })[]) {
    return encryptEach(items, item =>
      sealForGroup(
        keyPairOfSeed(item.senderEd25519Seed).secretKey,
        keyOfId(item.groupEd25519Pubkey, '03'),
        fromHex(item.groupEncKey),
        item.sentTimestampMs,
        item.plaintext,
      ),
    );
  },

  // Posts get padding but no encryption: no key is passed in, so the result must not be treated as
  // secret.
  encryptForCommunity(items: { plaintext: Uint8Array }[]) {
    return encryptEach(items, item => padPost(item.plaintext));
  },

  /**
   * Encrypts direct messages to members of a community. `recipientPubkey` is the member's blinded id,
   * `communityPubkey` the server's key in hex.
   */
  encryptForCommunityInbox(
    items: (Outgoing & { recipientPubkey: string; communityPubkey: string })[],
  ) {
    return encryptEach(items, item =>
      sealForInbox(
        keyPairOfSeed(item.senderEd25519Seed).secretKey,
        fromHex(item.communityPubkey),
        keyOfId(item.recipientPubkey, '15', '25'),
        item.plaintext,
      ),
    );
  },

  /**
   * Decrypts one-to-one messages. `ed25519PrivateKeyHex` is our 32-byte seed. Leaves out unreadable messages.
   */
  decryptFor1o1(items: Incoming[], { ed25519PrivateKeyHex }: { ed25519PrivateKeyHex: string }) {
    // Derived once, before any message is read. An error caused by a bad seed therefore reaches
    // the caller, instead of being swallowed for each message and looking like an empty batch.
    const { secretKey } = keyPairOfSeed(fromHex(ed25519PrivateKeyHex));
    return decryptEach(items, accountOpener(secretKey));
  },

  decryptForGroup(
    items: Incoming[],
    {
      ed25519GroupPubkeyHex,
      groupEncKeys,
    }: { ed25519GroupPubkeyHex: string; groupEncKeys: Uint8Array[] },
  ) {
    // The keys are tried by the opener, so `groupEncKeys` may hold older keys besides the current
    // one. As above, the group id is converted outside the loop that swallows errors.
    return decryptEach(items, groupOpener(keyOfId(ed25519GroupPubkeyHex, '03'), groupEncKeys));
  },

  // Unreadable posts are left out, so the result may be shorter than `items`. Callers must match
  // by `serverId`, not by index.
  decryptForCommunity(
    items: { contentOrEnvelope: Uint8Array; serverId: number }[],
    _options: { nowMs: number },
  ) {
    return keepReadable(items, ({ contentOrEnvelope, serverId }) => ({
      serverId,
      contentPlaintextUnpadded: unpadPost(contentOrEnvelope),
    }));
  },

  // Makes a single result out of all messages and recipients, unlike the batch methods above. It
  // takes a secret key, not a seed.
  multiEncrypt(request: {
    messages: Uint8Array[];
    recipients: Uint8Array[];
    ed25519SecretKey: Uint8Array;
    domain: string;
  }): Uint8Array {
    const { messages, recipients, ed25519SecretKey, domain } = request;
    return sealForMany(ed25519SecretKey, domain, recipients, messages);
  },

  // Reverses `multiEncrypt`. The `domain` has to be the one used for encrypting. An error while
  // opening reaches the caller, since there is only one message and nothing to skip.
  multiDecryptEd25519(request: {
    encoded: Uint8Array;
    senderEd25519Pubkey: Uint8Array;
    userEd25519SecretKey: Uint8Array;
    domain: string;
  }): Uint8Array {
    const { encoded, senderEd25519Pubkey, userEd25519SecretKey, domain } = request;
    return openerFromMany(userEd25519SecretKey, domain, senderEd25519Pubkey)(encoded);
  },

  attachmentEncrypt(request: {
    allowLarge: boolean;
    seed: Uint8Array;
    data: Uint8Array;
    domain: string;
  }) {
    return sealAttachment(request.seed, request.domain, request.data, request.allowLarge);
  },

  // Errors reach the caller here too, so a failure can't be confused with an empty attachment.
  attachmentDecrypt(request: { encryptedData: Uint8Array; decryptionKey: Uint8Array }) {
    return { decryptedData: openAttachment(request.encryptedData, request.decryptionKey) };
  },
};

/**
 * If one item can't be encrypted, the whole call throws and no partial result is returned. This
 * way a message to be sent is never silently dropped.
 */
function encryptEach<T>(items: T[], encrypt: (item: T) => Uint8Array) {
  return { encryptedData: items.map(encrypt) };
}

/**
 * Relies on `open` throwing for an envelope it can't read. The hash is carried along because
 * skipped messages shift the indexes.
 */
function decryptEach(items: Incoming[], open: (envelope: Uint8Array) => Letter) {
  return keepReadable(items, ({ envelopePayload, messageHash }): DecryptedMessage => {
    const letter = open(envelopePayload);
    return {
      messageHash,
      decodedEnvelope: {
        vessaId: letter.senderId,
        contentPlaintextUnpadded: letter.plaintext,
        envelope: { timestampMs: letter.sentTimestampMs },
      },
    };
  });
}

/**
 * Reads each item and skips those for which `read` throws. Anybody can store invalid data in a swarm or a
 * room, which must not hide other messages.
 */
function keepReadable<T, R>(items: T[], read: (item: T) => R): R[] {
  // Each item yields a list of one or no results, and `flatMap` joins the lists in order. If the
  // second of three items throws, [a], [] and [c] become [a, c].
  return items.flatMap(item => {
    try {
      return [read(item)];
    } catch {
      return [];
    }
  });
}
