/** All exports of the library. Await `ready` once before the first call. All calls are synchronous. */
export { CONSTANTS } from './constants';
export {
  type MemberRequest,
  type MemberSignature,
  verifyMemberRequest,
} from './crypto/credentials';
export { ready } from './crypto/keys';
export { type DecryptedMessage, MultiEncryptWrapperNode } from './crypto/multi_encrypt';
export {
  BlindingWrapperNode,
  type VersionRequest,
  verifyVersionRequest,
} from './crypto/version_blinding';
export { signWithX25519, verifyWithX25519 } from './crypto/xed25519';
export type { GroupConfirm, GroupMerge, GroupPush } from './group/group_state';
export { type MetaGroupOptions, MetaGroupWrapperNode } from './group/meta_group';
export { ContactsConfigWrapperNode } from './objects/contacts';
export { ConvoInfoVolatileWrapperNode } from './objects/convo_info_volatile';
export { UserConfigWrapperNode } from './objects/user_config';
export { UserGroupsWrapperNode } from './objects/user_groups';
export type * from './types';

/** This class has no functions, but the application's worker expects it to exist. */
export class UtilitiesWrapperNode {}
