import type {
  ConfigConfirm,
  ConfigMessage,
  ConfigPush,
} from '../../../zuvodizu/zuvodizu_util_nodejs';
import { callZuvOdizuWorker } from '../call_zuv_odizu_worker';
import type { UserWrapperType } from '../wrapper_types';

/** The functions that all configuration objects of our account have. */
export const UserGenericWrapperActions = {
  /**
   * Creates the configuration object in the worker. `ed25519Key` is our secret key of 64 bytes. Rejects if
   * the object exists already.
   */
  init: (type: UserWrapperType, ed25519Key: Uint8Array, dump: Uint8Array | null) =>
    callZuvOdizuWorker<void>([type, 'init', ed25519Key, dump]),
  free: (type: UserWrapperType) => callZuvOdizuWorker<void>([type, 'free']),
  merge: (type: UserWrapperType, messages: ConfigMessage[]) =>
    callZuvOdizuWorker<string[]>([type, 'merge', messages]),
  /**
   * Resolves to true once the configuration object has merged everything that the swarm stores for it. Before
   * that, never delete a conversation because it is missing there.
   */
  hasMerged: (type: UserWrapperType) => callZuvOdizuWorker<boolean>([type, 'hasMerged']),
  needsPush: (type: UserWrapperType) => callZuvOdizuWorker<boolean>([type, 'needsPush']),
  push: (type: UserWrapperType) => callZuvOdizuWorker<ConfigPush>([type, 'push']),
  confirmPushed: (type: UserWrapperType, confirm: ConfigConfirm) =>
    callZuvOdizuWorker<void>([type, 'confirmPushed', confirm]),
  /** Marks the whole object to be uploaded again. Call it if the swarm has lost or deleted the object. */
  pushAllAgain: (type: UserWrapperType) => callZuvOdizuWorker<void>([type, 'pushAllAgain']),
  needsDump: (type: UserWrapperType) => callZuvOdizuWorker<boolean>([type, 'needsDump']),
  dump: (type: UserWrapperType) => callZuvOdizuWorker<Uint8Array>([type, 'dump']),
  /** Returns a dump like `dump`, but does not change the result of `needsDump`. */
  makeDump: (type: UserWrapperType) => callZuvOdizuWorker<Uint8Array>([type, 'makeDump']),
  activeHashes: (type: UserWrapperType) => callZuvOdizuWorker<string[]>([type, 'activeHashes']),
};

/**
 * Returns the functions above for one configuration object. `onChange` is called after `init` and `merge`.
 */
export function createUserBaseActionsFor(type: UserWrapperType, onChange?: () => Promise<void>) {
  const generic = UserGenericWrapperActions;
  return {
    init: async (ed25519Key: Uint8Array, dump: Uint8Array | null) => {
      await generic.init(type, ed25519Key, dump);
      await onChange?.();
    },
    free: () => generic.free(type),
    merge: async (messages: ConfigMessage[]) => {
      const hashes = await generic.merge(type, messages);
      await onChange?.();
      return hashes;
    },
    hasMerged: () => generic.hasMerged(type),
    needsPush: () => generic.needsPush(type),
    push: () => generic.push(type),
    confirmPushed: (confirm: ConfigConfirm) => generic.confirmPushed(type, confirm),
    needsDump: () => generic.needsDump(type),
    dump: () => generic.dump(type),
    makeDump: () => generic.makeDump(type),
    activeHashes: () => generic.activeHashes(type),
  };
}
