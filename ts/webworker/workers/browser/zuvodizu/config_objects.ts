/**
 * The objects of the configuration library: four for our account and one for each group. They exist only in
 * this worker. The page saves them as dumps.
 */
import {
  BlindingWrapperNode,
  ContactsConfigWrapperNode,
  ConvoInfoVolatileWrapperNode,
  MetaGroupWrapperNode,
  MultiEncryptWrapperNode,
  UserConfigWrapperNode,
  UserGroupsWrapperNode,
  UtilitiesWrapperNode,
} from '../../../../../zuvodizu/zuvodizu_util_nodejs';
import { log } from '../../../../util/logger';
import {
  isMetaGroupWrapperType,
  isStaticVessaWrapper,
  isUserConfigWrapperType,
  type MetaGroupWrapperType,
  NOT_INIT,
  type StaticWrapperType,
  type UserWrapperType,
} from '../../../wrapper_types';
import { readGroupOptions, readUserArguments } from './init_arguments';

/**
 * The keys are the type names that callers send, and `init` picks the class by them. It constructs
 * all four the same way, from secret key, dump and clock.
 */
const USER_CLASSES = {
  UserConfig: UserConfigWrapperNode,
  ContactsConfig: ContactsConfigWrapperNode,
  UserGroupsConfig: UserGroupsWrapperNode,
  ConvoInfoVolatileConfig: ConvoInfoVolatileWrapperNode,
};

const STATIC_CLASSES: Record<StaticWrapperType, object> = {
  MultiEncrypt: MultiEncryptWrapperNode,
  Blinding: BlindingWrapperNode,
  Utilities: UtilitiesWrapperNode,
};

/** How far the computer's clock is ahead of the network's, in milliseconds. */
let clockOffset = 0;
/**
 * All objects share this clock. `now` reads the offset at each call, so a later `setClockOffset`
 * also affects what the clock tells objects that exist already. With an offset of 5000, it returns
 * the computer's time minus five seconds.
 */
const clock = { now: () => Date.now() - clockOffset };

const userObjects = new Map<UserWrapperType, object>();
const groupObjects = new Map<MetaGroupWrapperType, object>();

/**
 * The first element of the job's arguments is the method name. The four names below are handled
 * here and do not reach a library object; any other name is looked up on the object for `type`.
 * `freeAllWrappers` and `setClockOffset` ignore `type`, and freeing leaves the clock offset as it
 * is.
 */
export function runConfigJob(type: string, [method, ...args]: unknown[], jobId: number): unknown {
  switch (method) {
    case 'init':
      return init(type, args);
    case 'free':
      return free(type);
    case 'freeAllWrappers':
      userObjects.clear();
      groupObjects.clear();
      return null;
    case 'setClockOffset':
      clockOffset = Number(args[0]);
      return null;
    default:
      return callMethod(type, String(method), args, jobId);
  }
}

function init(type: string, args: unknown[]): null {
  if (isUserConfigWrapperType(type)) {
    // A second `init` of a user type is an error, while for a group it is silently ignored,
    // without even checking its arguments.
    if (userObjects.has(type)) throw new Error(`${type} already init`);
    // The arguments are checked and the object is built before the map changes. If either step
    // throws, the type stays uninitialised and `init` can be called again.
    userObjects.set(type, new USER_CLASSES[type](...readUserArguments(type, args), clock));
  } else if (isMetaGroupWrapperType(type)) {
    // Keep an existing object, which may contain more than the new dump.
    if (!groupObjects.has(type)) {
      groupObjects.set(type, new MetaGroupWrapperNode(readGroupOptions(type, args), clock));
    }
  } else {
    assertStatic(type, 'init');
  }
  return null;
}

/**
 * Drops the reference to the object without saving anything, so a dump has to be taken before.
 * Freeing a type that has no object is no error. Afterwards, method calls on the type fail until
 * the next `init`.
 */
function free(type: string): null {
  if (isUserConfigWrapperType(type)) {
    userObjects.delete(type);
  } else if (isMetaGroupWrapperType(type)) {
    groupObjects.delete(type);
  } else {
    assertStatic(type, 'free');
  }
  return null;
}

/** Throws unless `type` is one of the library's static classes, which need no `init`. */
function assertStatic(type: string, method: string): void {
  if (!isStaticVessaWrapper(type)) {
    log.error(`Unhandled ${method} wrapper type: ${type}`);
    throw new Error("Didn't expect to get here");
  }
}

function callMethod(type: string, name: string, args: unknown[], jobId: number): unknown {
  const target = findTarget(type);
  // For user and group types the target is an instance, whose methods come from its prototype; for
  // static types it is the class itself. Hence the lookup must include inherited properties.
  const method = (target as Record<string, unknown>)[name];
  if (typeof method !== 'function') {
    throw new Error(`Worker: job "${jobId}" did not find function "${name}" on config "${type}"`);
  }
  // `apply` passes the target as `this`, which the method would lose when called as a plain
  // function.
  return method.apply(target, args);
}

function findTarget(type: string): object {
  if (isUserConfigWrapperType(type)) {
    return userObjects.get(type) ?? failNotInit('UserWrapper', type);
  }
  if (isMetaGroupWrapperType(type)) {
    return groupObjects.get(type) ?? failNotInit('GroupWrapper', type);
  }
  if (isStaticVessaWrapper(type)) return STATIC_CLASSES[type];
  throw new Error(`did not find an already built (or static) wrapper for config: "${type}"`);
}

/**
 * Returns `never`, so that the `??` expressions in `findTarget` have the type of an object. The
 * error carries `NOT_INIT` as its code.
 */
function failNotInit(kind: string, type: string): never {
  throw Object.assign(new Error(`${kind}: ${type} is not init yet`), { code: NOT_INIT });
}
