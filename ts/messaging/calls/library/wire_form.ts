/** The wire format of WebRTC descriptions and updates: one byte for the version, then text. */

export type Update =
  { candidate: RTCIceCandidateInit } | { round: number; description: RTCSessionDescriptionInit };

/**
 * Written in front of the text by `encode` and required by `decode`, so both devices must agree on
 * it.
 */
const VERSION = 1;

export const encodeDescription = (sdp: string): Uint8Array => encode(sdp);
export const decodeDescription = (blob: Uint8Array): string => decode(blob);
export const encodeUpdate = (update: Update): Uint8Array => encode(JSON.stringify(update));
export const decodeUpdate = (blob: Uint8Array): Update => JSON.parse(decode(blob));

/**
 * The version takes index 0 and the UTF-8 text starts at 1, so '{}' becomes the bytes 1, 123, 125.
 */
function encode(text: string): Uint8Array {
  const bytes = new TextEncoder().encode(text);
  const blob = new Uint8Array(bytes.length + 1);
  blob[0] = VERSION;
  blob.set(bytes, 1);
  return blob;
}

function decode(blob: Uint8Array): string {
  // An empty blob ends here too, since its first byte is undefined.
  if (blob[0] !== VERSION) throw new Error(`Unknown version of a call signal: ${blob[0]}`);
  return new TextDecoder().decode(blob.subarray(1));
}
