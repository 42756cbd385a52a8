/**
 * Converts values to text for the channel and back. Supports values that JSON lacks: bytes, undefined
 * properties, infinities, NaN, bigints, dates, maps, sets and errors.
 *
 * The property "$" is the kind of such a value, for example `{"$":"bigint","value":"5"}`. An ordinary object
 * with a property "$" gets the kind "object".
 */
import { packError, unpackError } from './errors';

export type Base64 = {
  encode(bytes: Uint8Array): string;
  decode(text: string): Uint8Array;
};

export type Codec = {
  /** If `longBytes` is set, adds long byte arrays to it instead of to the text. */
  encode(value: unknown, longBytes?: Uint8Array[]): string;
  decode(text: string, longBytes?: Uint8Array[]): unknown;
  base64: Base64;
};

/**
 * Byte arrays that are longer than this are sent separately, because converting them to text would block the
 * thread.
 */
const LONG = 48 * 1024;

type Members = Record<string, unknown>;
type Marked = { $: string; value?: unknown };

const UNDEFINED: Marked = { $: 'undefined' };

export function createCodec(base64: Base64): Codec {
  /** The long byte arrays of the value that is being encoded or decoded. */
  let longBytes: Uint8Array[] | undefined;
  return {
    base64,
    encode: (value, collected) => withLongBytes(collected, () => JSON.stringify(pack(value))),
    decode: (text, received) =>
      withLongBytes(received, () => {
        const value = JSON.parse(text);
        return text.includes('"$":') ? unpack(value) : value;
      }),
  };

  function withLongBytes<Result>(bytes: Uint8Array[] | undefined, work: () => Result): Result {
    longBytes = bytes;
    try {
      return work();
    } finally {
      longBytes = undefined;
    }
  }

  /** Returns the value itself if JSON supports it, so that most data is not copied. */
  function pack(value: unknown): unknown {
    switch (typeof value) {
      case 'string':
      case 'boolean':
        return value;
      case 'number':
        return Number.isFinite(value) ? value : { $: 'number', value: String(value) };
      case 'bigint':
        return { $: 'bigint', value: String(value) };
      case 'undefined':
        return UNDEFINED;
      case 'object':
        return value === null ? null : packObject(value);
      default:
        throw new TypeError(`A ${typeof value} cannot be sent between main process and page`);
    }
  }

  function packObject(value: object): unknown {
    if (Array.isArray(value)) return packMembers(value as never, () => [...value] as never);
    if (value instanceof Uint8Array) {
      return longBytes && value.length > LONG
        ? { $: 'long', value: longBytes.push(value) - 1 }
        : { $: 'bytes', value: base64.encode(value) };
    }
    if (value instanceof ArrayBuffer) {
      return { $: 'buffer', value: base64.encode(new Uint8Array(value)) };
    }
    if (value instanceof Date) return { $: 'date', value: pack(value.getTime()) };
    if (value instanceof Map) return { $: 'map', value: pack([...value]) };
    if (value instanceof Set) return { $: 'set', value: pack([...value]) };
    if (value instanceof Error) return { $: 'error', value: pack(packError(value)) };
    const members = packMembers(value as Members, () => Object.assign(Object.create(null), value));
    return Object.hasOwn(value, '$') ? { $: 'object', value: members } : members;
  }

  function packMembers(value: Members, copyValue: () => Members): Members {
    let copy: Members | undefined;
    for (const key of Object.keys(value)) {
      const packed = pack(value[key]);
      if (packed === value[key]) continue;
      copy ??= copyValue();
      copy[key] = packed;
    }
    return copy ?? value;
  }

  function unpack(value: unknown): unknown {
    if (typeof value !== 'object' || value === null) return value;
    if (Object.hasOwn(value, '$')) return unpackMarked(value as Marked);
    return unpackMembers(value as Members);
  }

  /** Changes the object in place, since JSON.parse has just created it. */
  function unpackMembers(value: Members): Members {
    for (const key of Object.keys(value)) {
      const member = value[key];
      if (typeof member === 'object' && member !== null) value[key] = unpack(member);
    }
    return value;
  }

  function unpackMarked({ $: kind, value }: Marked): unknown {
    switch (kind) {
      case 'undefined':
        return undefined;
      case 'number':
        return Number(value);
      case 'bigint':
        return BigInt(value as string);
      case 'bytes':
        return base64.decode(value as string);
      case 'long':
        return longBytes?.[value as number];
      case 'buffer':
        return base64.decode(value as string).slice().buffer;
      case 'date':
        return new Date(unpack(value) as number);
      case 'map':
        return new Map(unpack(value) as [unknown, unknown][]);
      case 'set':
        return new Set(unpack(value) as unknown[]);
      case 'error':
        return unpackError(unpack(value) as Parameters<typeof unpackError>[0]);
      case 'object':
        return unpackMembers(value as Members);
      default:
        throw new TypeError(`Unknown kind of value: ${kind}`);
    }
  }
}
