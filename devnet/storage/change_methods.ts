/** Methods that delete messages, change their expiry, or revoke the access of group members. */
import { z } from 'zod';
import { findSwarm } from '../context';
import { checkNamespace, signTimed } from './message_methods';
import type { StoredMessage } from './message_store';
import { defineMethod, hashes, milliseconds, ownedRequest, type Place } from './method';

/**
 * A request signed by a group member can move the expiry only of messages in these namespaces.
 * `mayMove` refuses the others, which are then reported as unchanged.
 */
const GROUP_CONFIG_NAMESPACES = [12, 13, 14];

/**
 * The change happens once in the shared store, then `answerForSwarm` derives an entry for each
 * node from the hashes found beforehand.
 */
export const deleteHashes = defineMethod({
  params: ownedRequest.extend({ messages: hashes }),
  signedText: params => `delete${params.messages.join('')}`,
  run({ pubkey, messages }, at) {
    // Look up before deleting, because the answer may name only hashes that existed. Unknown
    // hashes drop out here, and `find` removes duplicates.
    const found = at.context.messages.find(pubkey, messages).map(({ hash }) => hash);
    at.context.messages.delete(pubkey, found);
    return answerForSwarm(pubkey, 'delete', at, isWithheld => {
      const deleted = found.filter(hash => !isWithheld(hash));
      // The signed text repeats the request exactly, then adds the deleted hashes. A request for
      // b, a, b where only b is stored signs the pubkey followed by `babb`.
      return { entry: { deleted }, text: [pubkey, ...messages, ...deleted].join('') };
    });
  },
});

export const deleteAll = defineMethod({
  params: ownedRequest.extend({
    timestamp: milliseconds,
    namespace: z.union([z.int(), z.literal('all')]),
  }),
  // `signTimed` leaves out namespace 0, so at time 1000 the text is `delete_all1000` for namespace
  // 0 but `delete_allall1000` for 'all'.
  signedText: params => signTimed('delete_all', params),
  run({ pubkey, namespace, timestamp }, at) {
    if (namespace !== 'all') checkNamespace(pubkey, namespace);
    const found = at.context.messages.findAll(pubkey, namespace);
    at.context.messages.delete(
      pubkey,
      found.map(({ hash }) => hash),
    );
    return answerForSwarm(pubkey, 'delete_all', at, isWithheld => {
      const deleted: Record<string, string[]> = {};
      for (const message of found) {
        if (isWithheld(message.hash)) continue;
        deleted[message.namespace] ??= [];
        deleted[message.namespace].push(message.hash);
      }
      // The entry groups hashes by namespace, but the signature covers one sorted list, so the
      // text does not depend on the order of the groups.
      const sorted = Object.values(deleted).flat().sort();
      return { entry: { deleted }, text: [pubkey, timestamp, ...sorted].join('') };
    });
  },
});

export const expire = defineMethod({
  params: ownedRequest.extend({
    messages: hashes,
    expiry: milliseconds,
    extend: z.boolean().default(false),
    shorten: z.boolean().default(false),
  }),
  // Flags add their word only when true: `extend` with expiry 5000 and the hash h gives
  // `expireextend5000h`.
  signedText: ({ extend, shorten, expiry, messages }) =>
    `expire${extend ? 'extend' : ''}${shorten ? 'shorten' : ''}${expiry}${messages.join('')}`,
  run(params, at) {
    const { pubkey, messages, expiry } = params;
    const found = at.context.messages.find(pubkey, messages);
    // `found` holds rows read before the update, so the decision compares the requested expiry
    // with the old one.
    const changed = found.filter(message => mayMove(message, params));
    for (const { hash } of changed) at.context.messages.setExpiry(pubkey, hash, expiry);
    return answerForSwarm(pubkey, 'expire', at, isWithheld => {
      const updated = changed.map(({ hash }) => hash).filter(hash => !isWithheld(hash));
      // `includes` compares by identity, which works because `changed` holds the same objects as
      // `found`. Withheld hashes appear neither here nor in `updated`.
      const kept = found
        .filter(message => !changed.includes(message) && !isWithheld(message.hash))
        .map(({ hash, expiresAt }) => [hash, expiresAt] as const);
      const keptTexts = kept.map(pair => pair.join('')).sort();
      return {
        entry: { updated, unchanged: Object.fromEntries(kept), expiry },
        text: [pubkey, expiry, ...messages, ...updated, ...keptTexts].join(''),
      };
    });
  },
});

/**
 * Decides whether the expiry of one message may change. With a stored expiry of 2000, `extend`
 * accepts 3000 but not 2000 or 1000, and `shorten` accepts 1000 but not 2000 or 3000. Both flags
 * together accept nothing. Without flags, the owner may set any expiry, while a member may only
 * extend.
 */
function mayMove(
  { namespace, expiresAt }: StoredMessage,
  request: {
    expiry: number;
    extend: boolean;
    shorten: boolean;
    member_key?: string;
    pubkey: string;
  },
): boolean {
  // A `member_key` sent for an account is ignored, the same condition by which `isAuthorised`
  // picks the key to verify.
  const isMember = request.pubkey.startsWith('03') && request.member_key !== undefined;
  if (isMember && !GROUP_CONFIG_NAMESPACES.includes(namespace)) return false;
  if ((isMember || request.extend) && request.expiry <= expiresAt) return false;
  return !request.shorten || request.expiry < expiresAt;
}

/**
 * Only groups have members to revoke, so account ids are refused. The timestamp becomes mandatory
 * because it is part of the signed text.
 */
const groupRequest = ownedRequest.extend({
  pubkey: z.string().regex(/^03[0-9a-f]{64}$/),
  timestamp: milliseconds,
});
/**
 * Exactly 64 lowercase digits give each token one spelling in the store and let `signTokens`
 * decode it completely, since `Buffer` stops at the first invalid hex digit.
 */
const tokens = z.array(z.string().regex(/^[0-9a-f]{64}$/)).min(1);

export const revokeSubaccount = defineMethod({
  params: groupRequest.extend({ revoke: tokens }),
  signedText: params => signTokens('revoke_subaccount', params.timestamp, params.revoke),
  run({ pubkey, revoke }, { context }) {
    context.messages.revoke(pubkey, revoke);
    return {};
  },
});

export const unrevokeSubaccount = defineMethod({
  params: groupRequest.extend({ unrevoke: tokens }),
  signedText: params => signTokens('unrevoke_subaccount', params.timestamp, params.unrevoke),
  run({ pubkey, unrevoke }, { context }) {
    context.messages.restore(pubkey, unrevoke);
    return {};
  },
});

/**
 * Returns the text to sign for revoking or restoring access. It contains the members' tokens as bytes, not as
 * hexadecimal text.
 */
function signTokens(method: string, timestamp: number, hexTokens: string[]): Uint8Array {
  return Buffer.concat([
    Buffer.from(`${method}${timestamp}`),
    Buffer.from(hexTokens.join(''), 'hex'),
  ]);
}

/**
 * Returns the answer to a request that changes messages: for each node of the swarm, what it has changed, and
 * its signature. `describe` returns the entry of a node and the text that the node signs.
 */
function answerForSwarm(
  owner: string,
  method: string,
  { context, node }: Place,
  describe: (isWithheld: (hash: string) => boolean) => { entry: object; text: string },
) {
  // Asked once, under the key of the node that handles the request. The value 'all' forges the
  // signature of every running node, and the members' own faults are then not taken.
  const areAllForged =
    context.faults.take('badSignatures', node.key, [method])?.badSignatures === 'all';
  const entries = findSwarm(context, owner).map(member => {
    if (!member.isRunning) {
      return [member.key, { failed: true, code: 502, reason: 'node not reachable' }];
    }
    const { entry, text } = describe(member.withholds(method));
    const isForged = areAllForged || context.faults.take('badSignatures', member.key, [method]);
    // A forged signature is well formed but covers a different text, so it fails only when a
    // client verifies it.
    return [member.key, { ...entry, signature: member.sign(isForged ? `${text} or not` : text) }];
  });
  return { swarm: Object.fromEntries(entries) };
}
