import type {
  ContactsConfigWrapperNode,
  ConvoInfoVolatileWrapperNode,
  MetaGroupWrapperNode,
  UserConfigWrapperNode,
  UserGroupsWrapperNode,
} from '../../zuvodizu/zuvodizu_util_nodejs';

type MethodOf<Target> = Target extends unknown ? keyof Target & string : never;
type ConfigObject =
  | UserConfigWrapperNode
  | ContactsConfigWrapperNode
  | UserGroupsWrapperNode
  | ConvoInfoVolatileWrapperNode
  | MetaGroupWrapperNode;

/**
 * The methods that do not change a configuration object. After a call of any other method, the object is saved
 * if it has changed. So if a method is missing here, the only effect is a needless check.
 */
export const READING_METHODS: ReadonlySet<string> = new Set<MethodOf<ConfigObject> | 'free'>([
  'free',
  'hasMerged',
  'needsPush',
  'needsDump',
  'dump',
  'makeDump',
  'metaDump',
  'metaMakeDump',

  'getName',
  'getPriority',
  'getProfilePic',
  'getProfileUpdatedSeconds',
  'getEnableBlindedMsgRequest',
  'getNoteToSelfExpiry',

  'get',
  'getAll',
  'getTimes',
  'getDeletions',
  'getDeleted',

  'get1o1',
  'getAll1o1',
  'getGroup',
  'getAllGroups',
  'getGroupErasedAt',
  'getLegacyGroup',
  'getAllLegacyGroups',
  'getCommunity',
  'getCommunityByFullUrl',
  'getAllCommunities',
  'buildFullUrlFromDetails',

  'infoGet',
  'memberGet',
  'memberGetAll',
  'memberGetAllPendingRemovals',
  'keyGetAll',
  'keyGetEncryptionKeyHex',
  'keyGetCurrentGen',
  'keysAdmin',
  'generateSupplementKeys',
  'makeSwarmSubAccount',
  'swarmSubaccountSign',
  'swarmSubAccountToken',
  'swarmVerifySubAccount',
]);
