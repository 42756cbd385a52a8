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
  // The body is packed first, because the header has to state its length.
  const content = writeValues(fields.signature ?? '', body);
  // Filtering drops fields without a value, so a message lists just the fields it has. The flags
  // byte stays 0 unless the caller sets `isAnswerExpected` to false.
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
  // The body has to start at a multiple of 8. Neither length in the header counts this padding, so
  // `unpackMessages` works it out again.
  return Buffer.concat([header, Buffer.alloc(findPadding(header.length)), content]);
}

/** Passes complete messages to `receive` and returns the remaining bytes. */
export function unpackMessages(bytes: Buffer, receive: (message: Message) => void): Buffer {
  let rest = bytes;
  while (rest.length >= FIXED_HEADER_LENGTH) {
    // The first byte is the byte order, which each sender chooses: "l" for little-endian, "B" for big-endian.
    const isLittle = rest[0] === 'l'.charCodeAt(0);
    const readLength = (at: number) => (isLittle ? rest.readUInt32LE(at) : rest.readUInt32BE(at));
    // Offset 12 holds the length of the field list, and offset 4 that of the body. With 45 and 10,
    // the header ends at 61, three bytes of padding move the body to 64, and the message ends at
    // 74.
    const headerLength = FIXED_HEADER_LENGTH + readLength(12);
    const bodyStart = headerLength + findPadding(headerLength);
    const end = bodyStart + readLength(4);
    // An incomplete message stays in `rest`, which the caller has to put in front of the bytes
    // that arrive next.
    if (rest.length < end) break;
    receive(unpackMessage(rest.subarray(0, headerLength), rest.subarray(bodyStart, end), isLittle));
    rest = rest.subarray(end);
  }
  return rest;
}

function unpackMessage(header: Buffer, content: Buffer, isLittle: boolean): Message {
  const [, type, flags, , , serial, fields] = readValues('yyyyuua(yv)', header, isLittle) as [
    ...number[],
    [number, Variant][],
  ] as unknown as [number, number, number, number, number, number, [number, Variant][]];
  // Codes that `FIELDS` lacks are ignored below, and fields that the message lacks become
  // undefined.
  const found = new Map(fields.map(([code, { value }]) => [code, value]));
  const message = { type, serial, isAnswerExpected: !(flags & NO_ANSWER_EXPECTED) } as Message;
  for (const name of Object.keys(FIELDS) as FieldName[]) {
    Object.assign(message, { [name]: found.get(FIELDS[name][0]) });
  }
  message.body = readValues(message.signature ?? '', content, isLittle);
  return message;
}

function findPadding(length: number): number {
  // The outer remainder turns 8 into 0 for lengths that already fit: 61 gives 3, but 64 gives 0.
  return (8 - (length % 8)) % 8;
}
