import type { GroupPubkeyType } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import type { GroupDetailsNeededForSignature } from '../signature/snode_group_signature';

export type GroupAdminDetails = Pick<GroupDetailsNeededForSignature, 'pubkeyHex' | 'secretKey'>;

/**
 * Returns the group's id and secret key. Throws if we are no admin. `caller` and `pending`, the name of the
 * data to send, are only used in the error.
 */
export function requireAdminKey(group: GroupAdminDetails, caller: string, pending: string) {
  const groupPk = group.pubkeyHex as GroupPubkeyType;
  const { secretKey } = group;
  if (!secretKey?.length) {
    const reason = `${pending} not empty but we do not have the secretKey`;
    log.debug(`${caller}: ${ed25519Str(groupPk)}: ${reason}`);
    throw new Error(`${caller}: ${reason}`);
  }
  return { groupPk, secretKey };
}
