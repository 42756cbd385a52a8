/**
 * Reads the release feed. It has one entry with the version, the URL of its file and the hash of the file,
 * signed with the release key of the deployment.
 */
import { createPublicKey, verify } from 'node:crypto';
import { z } from 'zod';

const FeedEntry = z.object({
  version: z.string().regex(/^\S+$/),
  url: z.url({ protocol: /^https?$/ }),
  sha256: z.string().regex(/^[0-9a-f]{64}$/),
  /** The Ed25519 signature in hex. */
  signature: z.string().regex(/^[0-9a-f]{128}$/),
});

export type Release = Omit<z.infer<typeof FeedEntry>, 'signature'>;

/** Returns the release in a feed entry. Throws unless it is signed by `releaseKey`, an Ed25519 key in hex. */
export function readFeedEntry(entry: unknown, releaseKey: string): Release {
  const { signature, ...release } = FeedEntry.parse(entry);
  const key = createPublicKey({
    key: { kty: 'OKP', crv: 'Ed25519', x: Buffer.from(releaseKey, 'hex').toString('base64url') },
    format: 'jwk',
  });
  if (!verify(null, signedText(release), key, Buffer.from(signature, 'hex'))) {
    throw new Error('The release feed is not signed by the release key');
  }
  return release;
}

/**
 * Returns the text that the release key signs. Two different releases never have the same text, because
 * versions and hashes contain no line feeds.
 */
export function signedText({ version, url, sha256 }: Release): Buffer {
  return Buffer.from([version, url, sha256].join('\n'));
}
