/** Methods that store and read messages. */
import { z } from 'zod';
import { BadRequest } from '../http';
import { defineMethod, hashes, milliseconds, ownedRequest } from './method';

const DEFAULT_NAMESPACE = 0;
const ACCOUNT_NAMESPACES = [DEFAULT_NAMESPACE, 2, 3, 4, 5];
const GROUP_NAMESPACES = [-11, 11, 12, 13, 14];
const LONGEST_DATA = 76_800;

const timedRequest = ownedRequest.extend({
  timestamp: milliseconds,
  namespace: z.int().default(DEFAULT_NAMESPACE),
});

export const retrieve = defineMethod({
  params: timedRequest.extend({ last_hash: z.string().default(''), max_size: z.int().default(-1) }),
  signedText: params => signTimed('retrieve', params),
  run({ pubkey, namespace, last_hash, max_size }, { context, isWithheld }) {
    checkNamespace(pubkey, namespace);
    const room = max_size < 0 ? Math.floor(context.answerSize / -max_size) : max_size;
    const messages = [];
    let size = 0;
    let more = false;
    for (const message of context.messages.listAfter(pubkey, namespace, last_hash)) {
      const { hash, data, storedAt: timestamp, expiresAt: expiration } = message;
      if (isWithheld(hash)) continue;
      size += data.length;
      // Return the first message even if it exceeds the limit, because it could otherwise never be read.
      more = size > room && messages.length > 0;
      if (more) break;
      messages.push({ hash, data, expiration, timestamp });
    }
    return { messages, more };
  },
});

export const store = defineMethod({
  params: timedRequest.extend({ ttl: milliseconds, data: z.base64().min(1) }),
  // Everybody may store messages in the default namespace of an account, so that needs no signature.
  signedText: params =>
    params.namespace === DEFAULT_NAMESPACE && params.pubkey.startsWith('05')
      ? null
      : signTimed('store', params),
  run({ pubkey, namespace, ttl, data }, { context, now }) {
    checkNamespace(pubkey, namespace);
    if (data.length > LONGEST_DATA) throw new BadRequest('the message is too long');
    const message = { namespace, data, storedAt: now, expiresAt: now + ttl };
    return { hash: context.messages.add(pubkey, message) };
  },
});

export const getExpiries = defineMethod({
  params: ownedRequest.extend({ timestamp: milliseconds, messages: hashes }),
  signedText: params => `get_expiries${params.timestamp}${params.messages.join('')}`,
  run({ pubkey, messages }, { context, isWithheld }) {
    const found = context.messages.find(pubkey, messages).filter(({ hash }) => !isWithheld(hash));
    return { expiries: Object.fromEntries(found.map(({ hash, expiresAt }) => [hash, expiresAt])) };
  },
});

/** Returns the text to sign for requests with a namespace and a time. The default namespace is left out. */
export function signTimed(
  method: string,
  { namespace, timestamp }: { namespace: number | 'all'; timestamp: number },
): string {
  return `${method}${namespace === DEFAULT_NAMESPACE ? '' : namespace}${timestamp}`;
}

export function checkNamespace(owner: string, namespace: number): void {
  const known = owner.startsWith('05') ? ACCOUNT_NAMESPACES : GROUP_NAMESPACES;
  if (!known.includes(namespace)) throw new BadRequest(`no namespace ${namespace} here`);
}
