/**
 * Defines errors that callers can tell apart by class, some of which also carry data such as a
 * response or a public key. Most share a private base class and differ only in their class or
 * default message. The record near the end lists the exported classes by name, and the loop after
 * it writes these names to the prototypes while the module loads. A new class therefore needs an
 * entry in the record, or it bears the name of its parent.
 */
export class EmptySwarmError extends Error {
  readonly pubkey: string;

  constructor(pubkey: string, message: string) {
    super(message);
    // Keeps only what stands before the first dot: "abc.1" becomes "abc". A key without a dot
    // stays whole.
    this.pubkey = pubkey.split('.')[0];
  }
}

/**
 * `error` can hold the value that led to this one. It is a property of its own, not the standard
 * `cause`.
 */
export class NotFoundError extends Error {
  constructor(
    message: string,
    readonly error?: unknown,
  ) {
    super(message);
  }
}

export class HTTPError<Response extends { status: number } = { status: number }> extends Error {
  constructor(
    message: string,
    readonly response: Response,
  ) {
    // Puts the status first, as in "404 Error: no such file" for the message "no such file".
    super(`${response.status} Error: ${message}`);
  }
}

class BaseError extends Error {}

export class SigningFailed extends BaseError {}

export class InvalidSigningType extends BaseError {}

/**
 * A check for `SigningFailed` matches this class too, so a handler that treats them differently
 * must test for this one first.
 */
export class GroupV2SigningFailed extends SigningFailed {}

export class PreConditionFailed extends BaseError {}

export class DecryptionFailed extends BaseError {}

export class InvalidMessage extends BaseError {}

export class SnodeResponseError extends BaseError {
  constructor(message = 'vessaRpc could not talk to node') {
    super(message);
  }
}

export class RetrieveDisplayNameError extends BaseError {
  constructor(message = 'failed to retrieve display name after setting it') {
    super(message);
  }
}

export class EmptyDisplayNameError extends BaseError {
  constructor(message = 'display name is empty') {
    super(message);
  }
}

export class OnionPathEmptyError extends BaseError {
  constructor(message = 'onion path is empty') {
    super(message);
  }
}

/**
 * Errors of these classes keep their class when they are sent between the main process and a page. This must
 * be a record: bundling shortens the names of classes, but not those of properties.
 */
export const errorClasses = {
  EmptySwarmError,
  NotFoundError,
  HTTPError,
  SigningFailed,
  InvalidSigningType,
  GroupV2SigningFailed,
  PreConditionFailed,
  DecryptionFailed,
  InvalidMessage,
  SnodeResponseError,
  RetrieveDisplayNameError,
  EmptyDisplayNameError,
  OnionPathEmptyError,
};
// Instances inherit the name from the prototype, so it appears when an error is converted to text.
// The parent's entry does not override the one of `GroupV2SigningFailed`, which has a prototype of
// its own.
for (const [name, errorClass] of Object.entries(errorClasses)) {
  errorClass.prototype.name = name;
}
