import Long from 'long';
import protobuf from 'protobufjs/minimal.js';

export { HIGHEST_KNOWN_CONTENT_FIELD_NUMBER, topLevelFieldNumbers } from './fieldNumbers';
export { VessaProtos as PellamService, zeltostatus } from './generated/schema';

// Pages, workers and Node.js get the same types: 64-bit fields as the `Long` that everybody
// imports, bytes as plain `Uint8Array`.
Object.assign(protobuf.util, { Long, Buffer: null });
protobuf.configure();

// Encoded messages own their memory. By default they are windows into a shared block, and handing
// one to a worker would copy its neighbours along or take them away.
protobuf.Writer.alloc = size => new Uint8Array(size);

export const ProtobufUtils = {
  /** Whether the message is there and the field was set on it, be it to 0 or an empty text. */
  hasDefinedProperty<T extends object>(object: T | null | undefined, property: keyof T): boolean {
    return object?.[property] != null;
  },
};
