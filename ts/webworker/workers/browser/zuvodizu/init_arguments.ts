/** Checks the arguments of `init`. A wrong key would make the account's settings unreadable. */
import type { MetaGroupWrapperNode } from '../../../../../zuvodizu/zuvodizu_util_nodejs';

/**
 * Taken from the constructor, so that a change of the library's options shows up here as a type
 * error.
 */
type GroupOptions = ConstructorParameters<typeof MetaGroupWrapperNode>[0];

export function readUserArguments(
  type: string,
  args: unknown[],
): [secretKey: Uint8Array, dump: Uint8Array | null] {
  // Both arguments must be passed, even if there is no dump: the caller then passes null. Leaving
  // it out is an error, so a forgotten dump is not mistaken for an absent one.
  if (args.length !== 2) throw new Error(`${type} init needs two arguments`);
  const [secretKey, dump] = args;
  if (!isBytes(secretKey) || secretKey.length === 0) {
    throw new Error(`${type} init needs a valid edSecretKey`);
  }
  if (!isBytesOrNull(dump)) throw new Error(`${type} init needs a valid dump`);
  return [secretKey, dump];
}

export function readGroupOptions(type: string, args: unknown[]): GroupOptions {
  const [options] = args;
  if (args.length !== 1 || typeof options !== 'object' || options === null) {
    throw new Error(`group: "${type}" init needs 1 arguments`);
  }
  const { groupEd25519Pubkey, groupEd25519Secretkey, metaDumped, userEd25519Secretkey } =
    options as Record<string, unknown>;
  const values = [groupEd25519Pubkey, groupEd25519Secretkey, metaDumped, userEd25519Secretkey];
  // Null is a valid value for the group's secret key and for the dump, whereas undefined means
  // that the property is missing. So `metaDumped: null` passes, but an object without `metaDumped`
  // is refused.
  if (values.includes(undefined)) {
    throw new Error(
      `group: "${type}" firstArg is not obj type, or missing some keys, or not the correct keys`,
    );
  }
  if (
    !isBytes(groupEd25519Pubkey) ||
    !isBytes(userEd25519Secretkey) ||
    !isBytesOrNull(groupEd25519Secretkey) ||
    !isBytesOrNull(metaDumped)
  ) {
    throw new Error(`group: "${type}" type of keys is not correct`);
  }
  // Builds a new object, so that other properties of the caller's object do not reach the library.
  return { groupEd25519Pubkey, groupEd25519Secretkey, metaDumped, userEd25519Secretkey };
}

/**
 * Accepts subclasses such as `Buffer`, but not a bare `ArrayBuffer` or an array of numbers.
 */
function isBytes(value: unknown): value is Uint8Array {
  return value instanceof Uint8Array;
}

function isBytesOrNull(value: unknown): value is Uint8Array | null {
  return value === null || isBytes(value);
}
