/*
 * Turns calls about a group into calls to the worker, addressed by the prefix and the group's id,
 * so each group has an object of its own there. `init` has to come first, the forwarded methods
 * then work on that object, and `free` ends its life. Nothing is cached on this side, so every
 * read is a round trip to the worker.
 */
import type { MetaGroupWrapperNode } from '../../../zuvodizu/zuvodizu_util_nodejs';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { callZuvOdizuWorker } from '../call_zuv_odizu_worker';
import { MetaGroupConfigValue } from '../wrapper_types';
import { forwardToGroup } from './forward';

/**
 * Derived from the constructor, so `init` accepts what the library's class takes while the import
 * stays type-only.
 */
type GroupOptions = ConstructorParameters<typeof MetaGroupWrapperNode>[0];

/** Info, members and keys of a group. The group's id is the first argument of every function. */
export const MetaGroupWrapperActions = {
  /** Creates the configuration object of a group in the worker, unless it exists. */
  init: (groupPk: GroupPubkeyType, options: GroupOptions) =>
    callZuvOdizuWorker<void>([`${MetaGroupConfigValue}${groupPk}`, 'init', options]),
  // Afterwards, methods called for this group reject with the code `NOT_INIT` until `init` runs
  // again.
  free: (groupPk: GroupPubkeyType) =>
    callZuvOdizuWorker<void>([`${MetaGroupConfigValue}${groupPk}`, 'free']),

  ...forwardToGroup(
    'needsPush',
    'push',
    'metaConfirmPushed',
    'needsDump',
    'metaDump',
    'metaMakeDump',
    'metaMerge',
    'activeHashes',

    'infoGet',
    'infoSet',
    'infoDestroy',

    'memberGet',
    'memberGetAll',
    'memberGetAllPendingRemovals',
    'memberConstructAndSet',
    'memberSetProfileDetails',
    'memberSetInviteNotSent',
    'memberSetInviteSent',
    'memberSetInviteFailed',
    'memberSetInviteAccepted',
    'memberSetPromoted',
    'memberSetPromotionSent',
    'memberSetPromotionFailed',
    'memberSetPromotionAccepted',
    'memberSetSupplement',
    'membersMarkPendingRemoval',
    'memberEraseAndRekey',
    'memberResetAllSendingState',

    'keyRekey',
    'keyGetAll',
    'keyGetEncryptionKeyHex',
    'keyGetCurrentGen',
    'keysAdmin',
    'loadAdminKeys',
    'generateSupplementKeys',

    'makeSwarmSubAccount',
    'swarmSubaccountSign',
    'swarmSubAccountToken',
    'swarmVerifySubAccount',
  ),
};
