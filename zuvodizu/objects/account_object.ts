import { ConfigObject, type ConfigOwner } from '../config/config_object';
import { Writer } from '../config/writer';
import { copyBytes, Reader, toText } from '../crypto/bytes';
import { openConfig, sealConfig } from '../crypto/config_message';
import { seedOf } from '../crypto/keys';
import type { ConfigConfirm, ConfigMessage, ConfigPush } from '../types';

const DUMP_VERSION = 1;
const SECRET_KEY_BYTES = 64;

/** `now` returns milliseconds. Only tests set `limits`. */
export type ObjectOptions = Partial<Pick<ConfigOwner, 'now' | 'limits'>>;

export interface AccountObjectKind
  extends Pick<ConfigOwner, 'namespace' | 'isMirrored' | 'isDecision' | 'keepFromDeleted'> {
  /** Used for encryption and in dumps, so it must never change. */
  name: string;
}

/** The base class of the four objects of an account. */
export abstract class AccountObject {
  protected readonly config: ConfigObject;
  protected readonly now: () => number;

  constructor(
    private readonly kind: AccountObjectKind,
    secretKey: Uint8Array,
    dump: Uint8Array | null | undefined,
    { now = Date.now, limits }: ObjectOptions,
  ) {
    if (secretKey.length !== SECRET_KEY_BYTES) throw new Error('the secret key must have 64 bytes');
    const seed = copyBytes(seedOf(secretKey));
    this.now = now;
    this.config = new ConfigObject(
      {
        ...kind,
        now,
        limits,
        bucketSecret: seed,
        seal: content => sealConfig(seed, kind.name, content),
        open: message => {
          const content = openConfig(seed, kind.name, message);
          return content && { content, isReadableByAll: true };
        },
        mayPush: () => true,
      },
      dump ? readDump(dump, kind.name) : null,
    );
  }

  merge(messages: ConfigMessage[]): string[] {
    return this.config.merge(messages);
  }

  /**
   * Returns true once everything on the swarm was merged. Until then, records that exist there may be missing
   * here.
   */
  hasMerged(): boolean {
    return this.config.hasMerged();
  }

  needsPush(): boolean {
    return this.config.needsPush();
  }

  push(): ConfigPush {
    return this.config.push();
  }

  confirmPushed(confirm: ConfigConfirm): void {
    this.config.confirmPushed(confirm);
  }

  /** Makes the next pushes upload everything again. Call it if the swarm has lost or deleted the messages. */
  pushAllAgain(): void {
    this.config.pushAllAgain();
  }

  activeHashes(): string[] {
    return this.config.activeHashes();
  }

  needsDump(): boolean {
    return this.config.needsDump;
  }

  dump(): Uint8Array {
    const dump = this.makeDump();
    this.config.markDumped();
    return dump;
  }

  makeDump(): Uint8Array {
    const part = this.config.toDump();
    return new Writer(part.length + 32)
      .byte(DUMP_VERSION)
      .blob(this.kind.name)
      .bytes(part)
      .finish();
  }
}

/**
 * Checks a dump and returns its content. Throws if the dump is unreadable, because an empty object would make
 * the caller delete everything.
 */
function readDump(dump: Uint8Array, kind: string): Uint8Array {
  const reader = new Reader(dump);
  const version = reader.byte();
  if (version !== DUMP_VERSION) {
    throw new Error(`this version cannot read a dump of version ${version}`);
  }
  if (toText(reader.blob()) !== kind) {
    throw new Error('this dump belongs to another kind of object');
  }
  return reader.rest();
}
