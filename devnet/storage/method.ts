import { z } from 'zod';
import type { Context, NetworkNode } from '../context';

/** One kind of storage request. */
export interface Method {
  params: z.ZodType;
  /** Returns the text that the signature covers. Without this function, the request needs no signature. */
  // biome-ignore lint/suspicious/noExplicitAny: `params` has checked them
  signedText?: (params: any) => string | Uint8Array | null;
  /** Returns the body of the answer. */
  // biome-ignore lint/suspicious/noExplicitAny: `params` has checked them
  run: (params: any, at: Place) => object;
}

/** The node that handles a request. `isWithheld` returns true for messages that a simulated fault hides. */
export interface Place {
  context: Context;
  node: NetworkNode;
  now: number;
  isWithheld: (hash: string) => boolean;
}

/** Derives the parameter types of `signedText` and `run` from `params`. */
export function defineMethod<Schema extends z.ZodType>(method: {
  params: Schema;
  signedText?: (params: z.infer<Schema>) => string | Uint8Array | null;
  run: (params: z.infer<Schema>, at: Place) => object;
}): Method {
  return method;
}

export const ownerId = z.string().regex(/^0[35][0-9a-f]{64}$/);
export const milliseconds = z.int().positive();
export const hashes = z.array(z.string().min(1)).min(1);

/** The fields of every request to a swarm. */
export const ownedRequest = z.object({
  pubkey: ownerId,
  pubkey_ed25519: z.string().optional(),
  signature: z.string().optional(),
  member_key: z.string().optional(),
  member_signature: z.string().optional(),
  timestamp: milliseconds.optional(),
});
