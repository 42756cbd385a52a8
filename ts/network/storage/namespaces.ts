/** The numbered drawers in which a swarm keeps the items of one account or group. */
import { log } from '../../util/logger';

/** These go over the wire and enter signatures. */
export enum SnodeNamespaces {
  /** what others send to an account, and the copies of what we send */
  Default = 0,
  UserProfile = 2,
  UserContacts = 3,
  ConvoInfoVolatile = 4,
  UserGroups = 5,
  /** tells removed members that they are; the only one that they may still read */
  ClosedGroupRevokedRetrievableMessages = -11,
  ClosedGroupMessages = 11,
  ClosedGroupKeys = 12,
  ClosedGroupInfo = 13,
  ClosedGroupMembers = 14,
}

type Kind = 'message' | 'userConfig' | 'group' | 'groupConfig';

const KNOWN: Record<SnodeNamespaces, { kind: Kind; role: string }> = {
  [SnodeNamespaces.Default]: { kind: 'message', role: 'default' },
  [SnodeNamespaces.UserProfile]: { kind: 'userConfig', role: 'userProfile' },
  [SnodeNamespaces.UserContacts]: { kind: 'userConfig', role: 'userContacts' },
  [SnodeNamespaces.ConvoInfoVolatile]: { kind: 'userConfig', role: 'convoVolatile' },
  [SnodeNamespaces.UserGroups]: { kind: 'userConfig', role: 'userGroups' },
  [SnodeNamespaces.ClosedGroupRevokedRetrievableMessages]: { kind: 'group', role: 'groupRevoked' },
  [SnodeNamespaces.ClosedGroupMessages]: { kind: 'group', role: 'groupMsg' },
  [SnodeNamespaces.ClosedGroupKeys]: { kind: 'groupConfig', role: 'groupKeys' },
  [SnodeNamespaces.ClosedGroupInfo]: { kind: 'groupConfig', role: 'groupInfo' },
  [SnodeNamespaces.ClosedGroupMembers]: { kind: 'groupConfig', role: 'groupMembers' },
};

export type UserConfigNamespace =
  | SnodeNamespaces.UserProfile
  | SnodeNamespaces.UserContacts
  | SnodeNamespaces.ConvoInfoVolatile
  | SnodeNamespaces.UserGroups;

export type GroupConfigNamespace =
  | SnodeNamespaces.ClosedGroupKeys
  | SnodeNamespaces.ClosedGroupInfo
  | SnodeNamespaces.ClosedGroupMembers;

export type GroupNamespace =
  | GroupConfigNamespace
  | SnodeNamespaces.ClosedGroupMessages
  | SnodeNamespaces.ClosedGroupRevokedRetrievableMessages;

export const SnodeNamespace = {
  isUserConfigNamespace,
  isGroupConfigNamespace,
  isGroupNamespace,
  maxSizeMap,
  toRole,
  toRoles: (namespaces: readonly SnodeNamespaces[]) => namespaces.map(toRole),
};

function isUserConfigNamespace(namespace: SnodeNamespaces): namespace is UserConfigNamespace {
  return findKind(namespace, 'isUserConfigNamespace') === 'userConfig';
}

function isGroupConfigNamespace(namespace: SnodeNamespaces): namespace is GroupConfigNamespace {
  return findKind(namespace, 'isGroupConfigNamespace') === 'groupConfig';
}

function isGroupNamespace(namespace: SnodeNamespaces): namespace is GroupNamespace {
  return isGroupConfigNamespace(namespace) || findKind(namespace, 'isGroupNamespace') === 'group';
}

/**
 * Shares one answer out between the namespaces that are asked for together: −n stands for one n-th of
 * it. All configuration together gets as much as one namespace of messages, since there is more to
 * read in those. Those of messages come first in the result.
 */
function maxSizeMap(namespaces: readonly SnodeNamespaces[]) {
  const holdsMessages = (namespace: SnodeNamespaces) =>
    namespace === SnodeNamespaces.Default || namespace === SnodeNamespaces.ClosedGroupMessages;
  const messages = namespaces.filter(holdsMessages);
  const others = namespaces.filter(namespace => !holdsMessages(namespace));
  const parts = messages.length + (others.length > 0 ? 1 : 0);
  return [
    ...messages.map(namespace => ({ namespace, maxSize: -parts })),
    ...others.map(namespace => ({ namespace, maxSize: -parts * others.length })),
  ];
}

/** For the log. */
function toRole(namespace: SnodeNamespaces): string {
  return KNOWN[namespace]?.role ?? String(namespace);
}

function findKind(namespace: SnodeNamespaces, caller: string): Kind | undefined {
  const kind = KNOWN[namespace]?.kind;
  if (!kind) log.warn(`${caller} case not handled: ${namespace}`);
  return kind;
}
