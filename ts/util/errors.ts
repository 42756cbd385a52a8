export class EmptySwarmError extends Error {
  readonly pubkey: string;

  constructor(pubkey: string, message: string) {
    super(message);
    this.pubkey = pubkey.split('.')[0];
  }
}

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
    super(`${response.status} Error: ${message}`);
  }
}

class BaseError extends Error {}

export class SigningFailed extends BaseError {}

export class InvalidSigningType extends BaseError {}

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
 * The main process and the pages register these classes with the channel, so that errors keep their class on
 * the other side. They are a record because bundling shortens class names, but not property names.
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
for (const [name, errorClass] of Object.entries(errorClasses)) {
  errorClass.prototype.name = name;
}
