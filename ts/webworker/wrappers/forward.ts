/**
 * Creates functions that call the method of the same name in the worker. Import only types from the library.
 * Otherwise its code would become part of the page.
 */
import type {
  BlindingWrapperNode,
  ContactsConfigWrapperNode,
  ConvoInfoVolatileWrapperNode,
  MetaGroupWrapperNode,
  MultiEncryptWrapperNode,
  UserConfigWrapperNode,
  UserGroupsWrapperNode,
} from '../../../zuvodizu/zuvodizu_util_nodejs';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { callZuvOdizuWorker } from '../call_zuv_odizu_worker';
import { MetaGroupConfigValue } from '../wrapper_types';

interface Targets {
  UserConfig: UserConfigWrapperNode;
  ContactsConfig: ContactsConfigWrapperNode;
  UserGroupsConfig: UserGroupsWrapperNode;
  ConvoInfoVolatileConfig: ConvoInfoVolatileWrapperNode;
  MultiEncrypt: typeof MultiEncryptWrapperNode;
  Blinding: typeof BlindingWrapperNode;
}

// biome-ignore lint/suspicious/noExplicitAny: stands for the arguments of every method
type Method = (...args: any[]) => unknown;

type MethodName<Target> = {
  [Name in keyof Target]: Target[Name] extends Method ? Name : never;
}[keyof Target] &
  string;

type Forwarded<Target, Name extends keyof Target, First extends unknown[] = []> = {
  [N in Name]: Target[N] extends (...args: infer Args) => infer Result
    ? (...args: [...First, ...Args]) => Promise<Result>
    : never;
};

export function forward<Type extends keyof Targets, Name extends MethodName<Targets[Type]>>(
  type: Type,
  ...names: Name[]
): Forwarded<Targets[Type], Name> {
  return forwardEach(
    names,
    name =>
      (...args: unknown[]) =>
        callZuvOdizuWorker([type, name, ...args]),
  );
}

/** Like `forward`, for the methods of groups. Their first argument is the id of the group. */
export function forwardToGroup<Name extends MethodName<MetaGroupWrapperNode>>(
  ...names: Name[]
): Forwarded<MetaGroupWrapperNode, Name, [groupPk: GroupPubkeyType]> {
  return forwardEach(
    names,
    name =>
      (groupPk: GroupPubkeyType, ...args: unknown[]) =>
        callZuvOdizuWorker([`${MetaGroupConfigValue}${groupPk}`, name, ...args]),
  );
}

function forwardEach<Family>(names: string[], makeOperation: (name: string) => Method): Family {
  return Object.fromEntries(names.map(name => [name, makeOperation(name)])) as Family;
}
