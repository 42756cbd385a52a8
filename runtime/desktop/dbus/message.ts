/** The binary format of D-Bus messages. */
import { readValues, Variant, writeValues } from './values';

export const MessageType = { call: 1, answer: 2, error: 3, signal: 4 } as const;

const NO_ANSWER_EXPECTED = 1;
const FIXED_HEADER_LENGTH = 16;

/** The codes and types of header fields. */
const FIELDS = {
  path: [1, 'o'],
  interface: [2, 's'],
  member: [3, 's'],
  errorName: [4, 's'],
  answerTo: [5, 'u'],
  destination: [6, 's'],
  sender: [7, 's'],
  signature: [8, 'g'],
} as const;

type FieldName = keyof typeof FIELDS;

export type Message = {
  type: number;
  serial: number;
  path?: string;
  interface?: string;
  member?: string;
  errorName?: string;
  answerTo?: number;
  destination?: string;
  sender?: string;
  signature?: string;
  body: unknown[];
  isAnswerExpected?: boolean;
};

export function packMessage({
  type,
  serial,
  body,
  isAnswerExpected = true,
  ...fields
}: Message): Buffer {
  const content = writeValues(fields.signature ?? '', body);
  const header = writeValues('yyyyuua(yv)', [
    'l'.charCodeAt(0),
    type,
    isAnswerExpected ? 0 : NO_ANSWER_EXPECTED,
    1,
    content.length,
    serial,
    (Object.keys(FIELDS) as FieldName[])
      .filter(name => fields[name])
      .map(name => [FIELDS[name][0], new Variant(FIELDS[name][1], fields[name])]),
  ]);
  return Buffer.concat([header, Buffer.alloc(findPadding(header.length)), content]);
}

/** Passes complete messages to `receive` and returns the remaining bytes. */
export function unpackMessages(bytes: Buffer, receive: (message: Message) => void): Buffer {
  let rest = bytes;
  while (rest.length >= FIXED_HEADER_LENGTH) {
    const headerLength = FIXED_HEADER_LENGTH + rest.readUInt32LE(12);
    const bodyStart = headerLength + findPadding(headerLength);
    const end = bodyStart + rest.readUInt32LE(4);
    if (rest.length < end) break;
    receive(unpackMessage(rest.subarray(0, headerLength), rest.subarray(bodyStart, end)));
    rest = rest.subarray(end);
  }
  return rest;
}

function unpackMessage(header: Buffer, content: Buffer): Message {
  // Senders may choose the byte order. We only support the usual one, little-endian.
  if (header[0] !== 'l'.charCodeAt(0))
    throw new Error('A D-Bus message is big-endian, which is not supported');
  const [, type, flags, , , serial, fields] = readValues('yyyyuua(yv)', header) as [
    ...number[],
    [number, Variant][],
  ] as unknown as [number, number, number, number, number, number, [number, Variant][]];
  const found = new Map(fields.map(([code, { value }]) => [code, value]));
  const message = { type, serial, isAnswerExpected: !(flags & NO_ANSWER_EXPECTED) } as Message;
  for (const name of Object.keys(FIELDS) as FieldName[]) {
    Object.assign(message, { [name]: found.get(FIELDS[name][0]) });
  }
  message.body = readValues(message.signature ?? '', content);
  return message;
}

function findPadding(length: number): number {
  return (8 - (length % 8)) % 8;
}
