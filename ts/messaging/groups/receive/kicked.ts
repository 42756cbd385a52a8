/** Handles the message that an admin has removed us from a group. */
import { UserUtils } from '../../../identity/user';
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { DecryptionFailed, InvalidMessage } from '../../../util/errors';
import type { LibSodiumWrappers } from '../../../util/sodium_utils';
import { toHex } from '../../../util/string';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import type { EncryptionDomain } from '../../../webworker/wrappers/static_wrappers';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { deleteGroup } from '../../conversations/remove/group';

interface RevokedMessage {
  decrypted: Uint8Array;
  domain: EncryptionDomain;
  groupPk: GroupPubkeyType;
  /** When the swarm got the message. */
  storedAtMs: number;
  ourPk: string;
  sodium: LibSodiumWrappers;
}

export const ZuvodizuMessageHandler = {
  async handleZuvOdizuMessage(message: RevokedMessage): Promise<void> {
    if (message.domain !== 'VessaGroupKickedMessage') {
      throw new Error(`handleZuvOdizuMessage unhandled case for domain: ${message.domain}`);
    }
    await handleZuvOdizuKickedMessage(message);
  },
};

async function handleZuvOdizuKickedMessage({
  decrypted,
  groupPk,
  storedAtMs,
  ourPk,
}: RevokedMessage): Promise<void> {
  const keyLength = PubKey.PUBKEY_BYTE_COUNT_NO_PREFIX;
  if (decrypted.length <= keyLength) {
    throw new DecryptionFailed('DecryptionFailed for handleZuvOdizuKickedMessage');
  }
  const generation = new TextDecoder().decode(decrypted.subarray(keyLength));
  if (!/^\d+$/.test(generation)) throw new InvalidMessage('currentGenEmbedded not a number');
  if (toHex(decrypted.subarray(0, keyLength)) !== ourPk.slice(2)) {
    throw new InvalidMessage('embedded pubkey does not match current user pubkey');
  }
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  const hasKeys = (await MetaGroupWrapperActions.keyGetAll(groupPk)).length > 0;
  // If we have a newer key than the removal names, we were normally invited again, and the removal is outdated.
  const isOlder =
    hasKeys && Number(generation) < (await MetaGroupWrapperActions.keyGetCurrentGen(groupPk));
  // One admin may have removed us while another made us an admin. We then have newer keys, too, but the list
  // of members doesn't contain us, and the removal counts.
  const isLeftOver = Boolean(group?.secretKey?.length) && (await isListedWithoutUs(groupPk));
  if (isOlder && !isLeftOver) {
    throw new InvalidMessage('currentgen in wrapper is higher than the one in the message ');
  }
  if (!hasKeys && storedAtMs < (group?.joinedAtSeconds ?? 0) * DURATION.SECONDS) {
    throw new InvalidMessage('the removal is older than our invitation');
  }
  await deleteGroup(groupPk, {
    deletionType: group?.invitePending ? 'doNotKeep' : 'keepAsKicked',
    removedAt: storedAtMs,
  });
}

async function isListedWithoutUs(groupPk: GroupPubkeyType): Promise<boolean> {
  const members = await MetaGroupWrapperActions.memberGetAll(groupPk);
  return members.length > 0 && !members.some(({ pubkeyHex }) => UserUtils.isUsFromCache(pubkeyHex));
}
