/** A swarm stores the items of an account or group in numbered namespaces. */
import { log } from '../../util/logger';

/** Never change these numbers: they are part of each request and its signature. */
export enum SnodeNamespaces {
  /** Messages to an account, and the sync copies of those that it has sent. */
  Default = 0,
  UserProfile = 2,
  UserContacts = 3,
  ConvoInfoVolatile = 4,
  UserGroups = 5,
  /** Contains messages that tell members about their removal. Removed members can read no other namespace. */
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

type GroupConfigNamespace =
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
  holdsMessages,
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

/** Returns true for the namespaces of chat messages. */
function holdsMessages(namespace: SnodeNamespaces): boolean {
  return namespace === SnodeNamespaces.Default || namespace === SnodeNamespaces.ClosedGroupMessages;
}

/**
 * Returns how much of one answer each namespace may fill, as a negative number: −3 means a third. All
 * configuration namespaces together get the share of one message namespace, since messages need more room.
 */
function maxSizeMap(namespaces: readonly SnodeNamespaces[]) {
  const messages = namespaces.filter(holdsMessages);
  const others = namespaces.filter(namespace => !holdsMessages(namespace));
  const parts = messages.length + (others.length > 0 ? 1 : 0);
  return [
    ...messages.map(namespace => ({ namespace, maxSize: -parts })),
    ...others.map(namespace => ({ namespace, maxSize: -parts * others.length })),
  ];
}

/** Returns a name of the namespace for log lines. */
function toRole(namespace: SnodeNamespaces): string {
  return KNOWN[namespace]?.role ?? String(namespace);
}

function findKind(namespace: SnodeNamespaces, caller: string): Kind | undefined {
  const kind = KNOWN[namespace]?.kind;
  if (!kind) log.warn(`${caller} case not handled: ${namespace}`);
  return kind;
}
