/**
 * The functions with which the application reads and changes a group. Members are identified by their account
 * ids.
 */
import sodium from 'libsodium-wrappers-sumo';
import { toHex } from '../crypto/bytes';
import { areCredentialsValid, makeCredentials, signAsMember, tokenOf } from '../crypto/credentials';
import { keyOfId } from '../crypto/ids';
import type {
  GroupInfo,
  GroupInfoInput,
  GroupMember,
  GroupMemberStatus,
  Id,
  MemberProfile,
} from '../types';
import {
  type GroupConfirm,
  type GroupMerge,
  type GroupPush,
  GroupState,
  type GroupTools,
} from './group_state';
import type { GroupKey } from './keys_message';

export interface MetaGroupOptions {
  /** 32 bytes: the group id without its prefix. */
  groupEd25519Pubkey: Uint8Array;
  /** 64 bytes. Null if we are no admin. */
  groupEd25519Secretkey: Uint8Array | null;
  userEd25519Secretkey: Uint8Array;
  metaDumped: Uint8Array | null;
}

export class MetaGroupWrapperNode {
  private readonly state: GroupState;

  /** `tools` replaces the clock and, in tests, the random keys. */
  constructor(options: MetaGroupOptions, tools: Partial<GroupTools> = {}) {
    const { groupEd25519Pubkey, groupEd25519Secretkey, userEd25519Secretkey, metaDumped } = options;
    if (groupEd25519Pubkey.length !== 32 || userEd25519Secretkey.length !== 64) {
      throw new Error('a group needs a public key of 32 bytes and our secret key of 64 bytes');
    }
    this.state = new GroupState(
      { publicKey: groupEd25519Pubkey, secretKey: null, userSecretKey: userEd25519Secretkey },
      metaDumped,
      { now: Date.now, makeKey: () => sodium.randombytes_buf(32), ...tools },
    );
    if (groupEd25519Secretkey?.length) {
      this.state.loadAdminKey(groupEd25519Secretkey);
    }
  }

  needsPush(): boolean {
    return this.state.needsPush;
  }

  push(): GroupPush {
    return this.state.push();
  }

  metaConfirmPushed(confirm: GroupConfirm): void {
    this.state.confirmPushed(confirm);
  }

  metaMerge(messages: GroupMerge): void {
    this.state.merge(messages);
  }

  activeHashes(): string[] {
    return this.state.activeHashes();
  }

  needsDump(): boolean {
    return this.state.needsDump;
  }

  metaDump(): Uint8Array {
    const dump = this.state.dump();
    this.state.markDumped();
    return dump;
  }

  metaMakeDump(): Uint8Array {
    return this.state.dump();
  }

  infoGet(): GroupInfo {
    return this.state.info.get();
  }

  infoSet(info: GroupInfoInput): void {
    this.editable.info.set(info);
  }

  infoDestroy(): void {
    this.editable.info.destroy();
  }

  memberGet(id: Id): GroupMember | null {
    return this.state.members.get(id);
  }

  memberGetAll(): GroupMember[] {
    return this.state.members.getAll();
  }

  memberGetAllPendingRemovals(): GroupMember[] {
    return this.state.members.getAllPendingRemovals();
  }

  memberConstructAndSet(id: Id): void {
    this.editable.members.constructAndSet(id);
  }

  memberSetProfileDetails(id: Id, profile: MemberProfile): void {
    this.editable.members.setProfileDetails(id, profile);
  }

  memberSetSupplement(id: Id): void {
    this.editable.members.setSupplement(id);
  }

  memberSetInviteNotSent(id: Id): void {
    this.setStatus(id, 'INVITE_NOT_SENT');
  }

  memberSetInviteSent(id: Id): void {
    this.setStatus(id, 'INVITE_SENT');
  }

  memberSetInviteFailed(id: Id): void {
    this.setStatus(id, 'INVITE_FAILED');
  }

  memberSetInviteAccepted(id: Id): void {
    this.setStatus(id, 'INVITE_ACCEPTED');
  }

  memberSetPromoted(id: Id): void {
    this.setStatus(id, 'PROMOTION_NOT_SENT');
  }

  memberSetPromotionSent(id: Id): void {
    this.setStatus(id, 'PROMOTION_SENT');
  }

  memberSetPromotionFailed(id: Id): void {
    this.setStatus(id, 'PROMOTION_FAILED');
  }

  memberSetPromotionAccepted(id: Id): void {
    this.setStatus(id, 'PROMOTION_ACCEPTED');
  }

  membersMarkPendingRemoval(ids: Id[], withMessages: boolean): void {
    this.editable.members.markPendingRemoval(ids, withMessages);
  }

  /** Removes the members. If any of them was still in the group, also changes the key and returns true. */
  memberEraseAndRekey(ids: Id[]): boolean {
    const haveLeft = this.editable.members.erase(ids);
    if (haveLeft) {
      this.state.rekey();
    }
    return haveLeft;
  }

  memberResetAllSendingState(): void {
    this.state.members.resetAllSendingState();
  }

  keyRekey(): void {
    this.editable.rekey({ isPushedAtOnce: true });
  }

  /** Returns all keys, newest first. Returns an empty list while the group has no key. */
  keyGetAll(): Uint8Array[] {
    return this.state.keys.all.map(({ key }) => key);
  }

  keyGetEncryptionKeyHex(): string {
    return toHex(requireKey(this.state.keys.forMessages).key);
  }

  /**
   * Returns the generation of the current key, a number that is higher for each new key. If the message that
   * we were removed from the group contains a lower one, that message is outdated.
   */
  keyGetCurrentGen(): number {
    // Throw if there is no key. With 0, no message would be outdated.
    return requireKey(this.state.keys.current).generation;
  }

  keysAdmin(): boolean {
    return this.state.group.secretKey !== null;
  }

  loadAdminKeys(secretKey: Uint8Array): void {
    this.state.loadAdminKey(secretKey);
  }

  /**
   * Returns a message that gives these members the existing keys, so that they can read earlier messages. It
   * is empty if there are no keys yet.
   */
  generateSupplementKeys(ids: Id[]): Uint8Array {
    const readers = ids.map(id => keyOfId(id, '05'));
    return this.state.keys.makeSupplement(this.state.requireAdmin(), readers);
  }

  makeSwarmSubAccount(id: Id): Uint8Array {
    return makeCredentials(this.state.requireAdmin(), keyOfId(id, '05'));
  }

  swarmSubAccountToken(id: Id): string {
    return tokenOf(this.state.requireAdmin(), keyOfId(id, '05'));
  }

  swarmSubaccountSign(message: Uint8Array, credentials: Uint8Array) {
    return signAsMember(message, credentials);
  }

  swarmVerifySubAccount(credentials: Uint8Array): boolean {
    return areCredentialsValid(this.state.group.publicKey, credentials);
  }

  /** Returns the group's state, so that it can be changed. Throws if we are no admin. */
  private get editable(): GroupState {
    this.state.requireAdmin();
    return this.state;
  }

  private setStatus(id: Id, status: GroupMemberStatus): void {
    this.editable.members.setStatus(id, status);
  }
}

function requireKey(key: GroupKey | null): GroupKey {
  if (!key) throw new Error('the group has no key yet');
  return key;
}
