import type {
  ConfigConfirm,
  ConfigMessage,
  ConfigPush,
} from '../../../zuvodizu/zuvodizu_util_nodejs';
import { callZuvOdizuWorker } from '../call_zuv_odizu_worker';
import type { UserWrapperType } from '../wrapper_types';

/** What can be asked of every configuration object of our account. */
export const UserGenericWrapperActions = {
  /** `ed25519Key` is our secret key of 64 bytes. Fails when the object is already there. */
  init: (type: UserWrapperType, ed25519Key: Uint8Array, dump: Uint8Array | null) =>
    callZuvOdizuWorker<void>([type, 'init', ed25519Key, dump]),
  free: (type: UserWrapperType) => callZuvOdizuWorker<void>([type, 'free']),
  merge: (type: UserWrapperType, messages: ConfigMessage[]) =>
    callZuvOdizuWorker<string[]>([type, 'merge', messages]),
  /** Until then, what the object doesn't list may exist nevertheless: delete nothing on its word. */
  hasMerged: (type: UserWrapperType) => callZuvOdizuWorker<boolean>([type, 'hasMerged']),
  needsPush: (type: UserWrapperType) => callZuvOdizuWorker<boolean>([type, 'needsPush']),
  push: (type: UserWrapperType) => callZuvOdizuWorker<ConfigPush>([type, 'push']),
  confirmPushed: (type: UserWrapperType, confirm: ConfigConfirm) =>
    callZuvOdizuWorker<void>([type, 'confirmPushed', confirm]),
  /** For when the swarm has lost or deleted what it kept of this object. */
  pushAllAgain: (type: UserWrapperType) => callZuvOdizuWorker<void>([type, 'pushAllAgain']),
  needsDump: (type: UserWrapperType) => callZuvOdizuWorker<boolean>([type, 'needsDump']),
  dump: (type: UserWrapperType) => callZuvOdizuWorker<Uint8Array>([type, 'dump']),
  /** The same bytes, and the object still says that it needs a dump. */
  makeDump: (type: UserWrapperType) => callZuvOdizuWorker<Uint8Array>([type, 'makeDump']),
  activeHashes: (type: UserWrapperType) => callZuvOdizuWorker<string[]>([type, 'activeHashes']),
};

/** `onChange` is awaited before `init` and `merge` return. */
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
