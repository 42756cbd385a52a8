/** Creates the self-signed certificates of the web site and the service nodes, using only Node.js. */
import { generateKeyPairSync, sign } from 'node:crypto';

const SEQUENCE = 0x30;
const SET = 0x31;
const INTEGER = 0x02;
const BIT_STRING = 0x03;
const OBJECT_ID = 0x06;
const UTF8_TEXT = 0x0c;
const UTC_TIME = 0x17;
const BYTES = 0x04;
const IP_ADDRESS = 0x87;
const VERSION = 0xa0;
const EXTENSIONS = 0xa3;

const ECDSA_WITH_SHA256 = item(SEQUENCE, item(OBJECT_ID, Buffer.from('2a8648ce3d040302', 'hex')));
const COMMON_NAME = item(OBJECT_ID, Buffer.from('550403', 'hex'));
const OTHER_NAMES = item(OBJECT_ID, Buffer.from('551d11', 'hex'));
const LOOPBACK = item(IP_ADDRESS, Buffer.from([127, 0, 0, 1]));

export function makeCertificate(): { key: string; cert: string } {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  // Serves as both issuer and subject, as a self-signed certificate requires.
  const name = item(SEQUENCE, item(SET, item(SEQUENCE, COMMON_NAME, text(UTF8_TEXT, 'devnet'))));
  // X.509 fixes the order of these parts. The number 2 stands for version 3, the first that allows
  // extensions.
  const content = item(
    SEQUENCE,
    item(VERSION, item(INTEGER, Buffer.from([2]))),
    item(INTEGER, Buffer.from([1])),
    ECDSA_WITH_SHA256,
    name,
    item(SEQUENCE, text(UTC_TIME, '200101000000Z'), text(UTC_TIME, '491231235959Z')),
    name,
    publicKey.export({ type: 'spki', format: 'der' }),
    item(
      EXTENSIONS,
      item(SEQUENCE, item(SEQUENCE, OTHER_NAMES, item(BYTES, item(SEQUENCE, LOOPBACK)))),
    ),
  );
  // A bit string starts with the count of its unused bits. It is 0 because the signature fills
  // whole bytes.
  const signature = Buffer.concat([Buffer.from([0]), sign('sha256', content, privateKey)]);
  // The signature covers exactly the bytes of `content`, so they are embedded unchanged. The
  // algorithm is repeated here and must equal the one inside `content`.
  const certificate = item(SEQUENCE, content, ECDSA_WITH_SHA256, item(BIT_STRING, signature));
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    cert: `-----BEGIN CERTIFICATE-----\n${certificate.toString('base64')}\n-----END CERTIFICATE-----\n`,
  };
}

function item(tag: number, ...parts: Buffer[]): Buffer {
  const content = Buffer.concat(parts);
  return Buffer.concat([Buffer.from([tag, ...lengthBytes(content.length)]), content]);
}

function text(tag: number, value: string): Buffer {
  return item(tag, Buffer.from(value));
}

/**
 * A length below 128 takes one byte. A longer one starts with 0x80 plus the number of length
 * bytes: 200 becomes 0x81 0xc8, and 300 becomes 0x82 0x01 0x2c. Two length bytes reach up to
 * 65,535.
 */
function lengthBytes(length: number): number[] {
  if (length < 128) return [length];
  return length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255];
}
