/**
 * The model of a conversation: a direct chat, note-to-self, a group or a community. Functions that send,
 * fetch or delete something are in files of their own.
 */
import isEqual from 'lodash/isEqual.js';
import type { Contact } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { OutgoingUserProfile } from '../../identity/outgoing_user_profile';
import { UserUtils } from '../../identity/user';
import { tr } from '../../localization/locale_tools';
import {
  assertUnreachable,
  type DisappearingMode,
  roomHasReactionsEnabled,
} from '../../shared/config_records';
import {
  CONVERSATION_PRIORITIES,
  type ConversationAttributes,
  type ConversationInteractionStatus,
  type ConversationInteractionType,
  type ConversationModelProps,
  type ConversationNotificationSettingType,
  ConversationTypeEnum,
  type LastMessageStatus,
} from '../../shared/conversation_records';
import { tell } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import { JobQueue } from '../../util/job_queue';
import { log } from '../../util/logger';
import { cutBetweenCharacters, ed25519Str } from '../../util/string';
import { createTaskWithTimeout } from '../../util/task_with_timeout';
import { ZUVODIZU_CONSTANTS } from '../../util/zuvodizu_constants';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from '../communities/addresses';
import { getKnownAccount, getUsBlindedInThatServer } from '../communities/blinded_ids';
import { getRoomInfo } from '../communities/room_infos';
import { OpenGroupData } from '../communities/rooms';
import { getContactCached } from '../config_sync/mirrors/cached_contacts';
import {
  getLibGroupKickedOutsideRedux,
  selectLibGroupAdminsOutsideRedux,
  selectLibGroupMembersOutsideRedux,
  selectLibGroupNameOutsideRedux,
} from '../groups/loaded_groups';
import { Model } from '../model';
import { privateSet } from '../model_friends';
import {
  ConvoTypeNarrow,
  fillConvoAttributesWithDefaults,
  isDirectConversation,
  isOpenOrClosedGroup,
} from './attributes';
import { BlockedNumberController } from './blocked_contacts';
import { Convo } from './commit';
import { hasValidIncomingRequestValues, hasValidOutgoingRequestValues } from './message_requests';
import { getPlaceholderName } from './placeholder_name';
import { ConvoHub } from './registry';
import { getConversationModelProps } from './render_props';
import { triggerUIRefresh } from './ui_refresh';

interface LastInteraction {
  type: ConversationInteractionType;
  status: ConversationInteractionStatus;
}

/**
 * Async setters save the change, unless `shouldCommit` is false. The others only change the model: call `commit`
 * afterwards.
 */
export class ConversationModel extends Model<ConversationAttributes> {
  /** Resolves once a new conversation is stored. */
  initialPromise: Promise<void> = Promise.resolve();
  /** Set while the other side is typing. */
  typingTimer: ReturnType<typeof setTimeout> | undefined;
  unreadDetails: { unreadCount: number; mentionedUs: boolean } | undefined;
  private readonly jobs = new JobQueue();

  constructor(record: ConversationAttributes) {
    super(fillConvoAttributesWithDefaults(record));
  }

  isMe(): boolean {
    return UserUtils.isUsFromCache(this.id);
  }

  isPrivate(): boolean {
    return isDirectConversation(this.get('type'));
  }

  isPrivateAndBlinded(): boolean {
    return this.isPrivate() && PubKey.isBlinded(this.id);
  }

  /** Returns true for groups and communities. */
  isGroup(): boolean {
    return isOpenOrClosedGroup(this.get('type'));
  }

  isOpenGroupV2(): boolean {
    return OpenGroupUtils.isOpenGroupV2(this.id);
  }

  isClosedGroupV2(): boolean {
    return this.get('type') === ConversationTypeEnum.GROUPV2 && PubKey.is03Pubkey(this.id);
  }

  /** Returns true for groups, including legacy ones, but not for communities. */
  isClosedGroup(): boolean {
    const isLegacyGroup =
      this.get('type') === ConversationTypeEnum.GROUP && PubKey.is05Pubkey(this.id);
    return isLegacyGroup || this.isClosedGroupV2();
  }

  isBlocked(): boolean {
    if (!this.id || this.isMe()) return false;
    return (this.isPrivate() || this.isClosedGroup()) && BlockedNumberController.isBlocked(this.id);
  }

  isActive(): boolean {
    return Boolean(this.get('active_at'));
  }

  isKickedFromGroup(): boolean {
    return this.isClosedGroupV2() && Boolean(getLibGroupKickedOutsideRedux(this.id));
  }

  idForLogging(): string {
    const type = this.get('type');
    switch (type) {
      case ConversationTypeEnum.PRIVATE:
        return `priv:${ed25519Str(this.id)}`;
      case ConversationTypeEnum.GROUPV2:
        return `group:${ed25519Str(this.id)}`;
      case ConversationTypeEnum.GROUP:
        return this.isOpenGroupV2() ? `comm:${this.id}` : `group_legacy:${ed25519Str(this.id)}`;
      default:
        return assertUnreachable(type, `idForLogging case not handled for type:"${type}"`);
    }
  }

  getNotificationsFor(): ConversationNotificationSettingType {
    return this.get('triggerNotificationsFor') ?? 'all';
  }

  async setNotificationsFor(
    setting: ConversationNotificationSettingType,
    shouldCommit = true,
  ): Promise<void> {
    const old = { triggerNotificationsFor: this.getNotificationsFor() };
    if (this.change({ triggerNotificationsFor: setting }) && shouldCommit) {
      await this.commitOrUndo(old);
    }
  }

  getExpirationMode(): DisappearingMode | undefined {
    return this.get('expirationMode');
  }

  /** Returns the timer for disappearing messages, in seconds. */
  getExpireTimer(): number | undefined {
    return this.get('expireTimer');
  }

  setExpirationArgs({ mode, expireTimer }: { mode: DisappearingMode; expireTimer: number }): void {
    this.change({ expirationMode: mode, expireTimer });
  }

  getIsExpired03Group(): boolean {
    return PubKey.is03Pubkey(this.id) && Boolean(this.get('isExpired03Group'));
  }

  setIsExpired03Group(isExpired: boolean): void {
    if (!PubKey.is03Pubkey(this.id)) {
      throw new Error('setIsExpired03Group is only for 03 groups');
    }
    this.change({ isExpired03Group: isExpired });
  }

  getIsTrustedForAttachmentDownload(): boolean {
    return Boolean(this.get('isTrustedForAttachmentDownload'));
  }

  setIsTrustedForAttachmentDownload(isTrusted: boolean): void {
    this.change({ isTrustedForAttachmentDownload: isTrusted });
  }

  getLastMessage(): string | null | undefined {
    return this.get('lastMessage');
  }

  setLastMessage(text: string | null | undefined): void {
    this.change({ lastMessage: text });
  }

  getLastMessageStatus(): LastMessageStatus | undefined {
    return this.get('lastMessageStatus');
  }

  setLastMessageStatus(status: LastMessageStatus | undefined): void {
    this.change({ lastMessageStatus: status });
  }

  getLastMessageInteraction() {
    return {
      type: this.get('lastMessageInteractionType'),
      status: this.get('lastMessageInteractionStatus'),
    };
  }

  setLastMessageInteraction(interaction?: LastInteraction | null): void {
    this.change({
      lastMessageInteractionType: interaction?.type ?? null,
      lastMessageInteractionStatus: interaction?.status ?? null,
    });
  }

  /** Returns the time of the last activity, in milliseconds. */
  getActiveAt(): number | undefined {
    return this.get('active_at');
  }

  setActiveAt(timestamp: number): void {
    this.change({ active_at: timestamp });
  }

  /** Moves the conversation up in the list of chats, unless its last activity is newer. */
  noteActivity(timestamp: number): void {
    this.setActiveAt(Math.max(this.getActiveAt() ?? 0, timestamp));
  }

  getMembers(): string[] {
    return this.get('members') ?? [];
  }

  getGroupMembers(): string[] {
    if (this.isClosedGroupV2()) return selectLibGroupMembersOutsideRedux(this.id);
    return this.isClosedGroup() ? this.getMembers() : [];
  }

  /** Returns when we joined the group or community, in milliseconds. */
  getLastJoinedTimestamp(): number {
    return this.isGroup() ? (this.get('lastJoinedTimestamp') ?? 0) : 0;
  }

  setLastJoinedTimestamp(timestamp: number): void {
    this.change({ lastJoinedTimestamp: timestamp });
  }

  isMarkedUnread(): boolean {
    return Boolean(this.get('markedAsUnread'));
  }

  /** Saves the conversation in the database and in our configuration, and updates the screens. */
  commit(): Promise<void> {
    return Convo.commitConversationAndRefreshWrapper(this.id);
  }

  /** Returns the name that the person, the group or the community has chosen. */
  getRealVessaUsername(): string | undefined {
    const groupName = this.isClosedGroupV2() && selectLibGroupNameOutsideRedux(this.id);
    return groupName || this.get('displayNameInProfile');
  }

  /** Returns the name that the user has given to a person. */
  getNickname(): string | undefined {
    return (this.isPrivate() && this.get('nickname')) || undefined;
  }

  getNicknameOrRealUsername(): string | undefined {
    const shown = this.getShownProfile();
    return shown.getNickname() ?? shown.getRealVessaUsername();
  }

  /**
   * Returns the conversation whose name and picture the screens show. For a blinded id, that is the account
   * behind it, if we know its name: new profiles are stored only there.
   */
  getShownProfile(): ConversationModel {
    const accountId = getKnownAccount(this.id);
    const account = accountId ? ConvoHub.use().get(accountId) : undefined;
    return account?.getNickname() || account?.getRealVessaUsername() ? account : this;
  }

  getContactProfileNameOrShortenedPubKey(): string {
    if (!this.isPrivate()) {
      throw new Error(
        'getContactProfileNameOrShortenedPubKey() cannot be called with a non private convo.',
      );
    }
    return this.isMe() ? tr('you') : this.getRealVessaUsername() || PubKey.shorten(this.id);
  }

  /** Sets the name that the user gives to a person. Removes the name if the new one is empty. */
  async setNickname(nickname: string | null | undefined, shouldCommit = true): Promise<void> {
    if (!this.isPrivate()) {
      log.info('cannot setNickname to a non private conversation.');
      return;
    }
    const { CONTACT_MAX_NAME_LENGTH } = ZUVODIZU_CONSTANTS;
    const cut = cutBetweenCharacters(nickname?.trim() ?? '', CONTACT_MAX_NAME_LENGTH);
    const old = { nickname: this.get('nickname') };
    if (this.change({ nickname: cut || undefined }) && shouldCommit) await this.commitOrUndo(old);
  }

  setNonPrivateNameNoCommit(name: string): void {
    if (this.isPrivate()) {
      throw new Error('setNonPrivateNameNoCommit should not be called with private chats');
    }
    if (name && name !== this.getRealVessaUsername()) this.change({ displayNameInProfile: name });
  }

  getAvatarPointer(): string | undefined {
    return this.get('avatarPointer');
  }

  getProfileKeyHex(): string | undefined {
    return this.get('profileKey') || undefined;
  }

  getAvatarInProfilePath(): string | undefined {
    return this.get('avatarInProfile') || undefined;
  }

  getFallbackAvatarInProfilePath(): string | undefined {
    return this.get('fallbackAvatarInProfile') || undefined;
  }

  /** Returns true if the conversation has a picture, even if it has not been downloaded yet. */
  hasAvatar(): boolean {
    return Boolean(
      this.getAvatarPointer() ||
        this.getAvatarInProfilePath() ||
        this.getFallbackAvatarInProfilePath() ||
        this.getProfileKeyHex(),
    );
  }

  getProfileUpdatedSeconds(): number {
    if (!this.isPrivate()) {
      throw new Error('Cannot call profileUpdatedSeconds for a non private conversation');
    }
    const seconds = this.get('profileUpdatedSeconds');
    return Number.isFinite(seconds) ? Math.max(seconds as number, 0) : 0;
  }

  /** Returns this person's profile, for example to store it in a group that they join. */
  getPrivateProfileDetails(): OutgoingUserProfile {
    if (!this.isPrivate()) {
      throw new Error('getPrivateProfileDetails can only be called on private conversations');
    }
    return new OutgoingUserProfile({
      displayName: this.getRealVessaUsername() ?? '',
      updatedAtSeconds: this.getProfileUpdatedSeconds(),
      profilePic: { url: this.getAvatarPointer(), key: this.getProfileKeyHex() },
    });
  }

  getConvoType(): ConvoTypeNarrow {
    if (this.isMe()) return ConvoTypeNarrow.nts;
    if (this.isPrivate()) {
      const isStranger = !this.isApproved() && !this.didApproveMe();
      if (this.isPrivateAndBlinded()) {
        return isStranger ? ConvoTypeNarrow.blindedAcquaintance : ConvoTypeNarrow.blindedContact;
      }
      return isStranger ? ConvoTypeNarrow.privateAcquaintance : ConvoTypeNarrow.contact;
    }
    if (this.isOpenGroupV2()) return ConvoTypeNarrow.community;
    if (this.isClosedGroupV2()) return ConvoTypeNarrow.group;
    if (this.isClosedGroup()) return ConvoTypeNarrow.legacyGroup;
    throw new Error(
      `getConvoType: can't determine the type of the conversation for ${ed25519Str(this.id)}`,
    );
  }

  getPriority(): number {
    return this.getContact()?.priority ?? this.get('priority') ?? CONVERSATION_PRIORITIES.default;
  }

  isHidden(): boolean {
    return this.isPrivate() && this.getPriority() === CONVERSATION_PRIORITIES.hidden;
  }

  isPinned(): boolean {
    return this.getPriority() > CONVERSATION_PRIORITIES.default;
  }

  /** Sets whether the conversation is pinned, normal or hidden. Returns true if that has changed. */
  async setPriorityFromWrapper(priority: number, shouldCommit = true): Promise<boolean> {
    const isNew = priority !== this.getPriority();
    const old = { priority: this.get('priority') };
    // Save the priority in the database even if our configuration already has it. If the database kept an old
    // value, the configuration would ignore the user's next change.
    if (!this.change({ priority }) && !isNew) return false;
    if (shouldCommit) await this.commitOrUndo(old);
    // Note-to-self is not in the list of contacts. Its priority is stored separately.
    if (this.isMe()) await UserConfigWrapperActions.setPriority(priority);
    return true;
  }

  /** Unpins the conversation if it is pinned, and otherwise pins it, even if it was hidden. */
  togglePinned(shouldCommit = true): Promise<boolean> {
    const { default: normal, pinned } = CONVERSATION_PRIORITIES;
    return this.setPriorityFromWrapper(this.isPinned() ? normal : pinned, shouldCommit);
  }

  /** Hides a direct chat. Does nothing for groups and communities, which can't be hidden. */
  async setHidden(shouldCommit = true): Promise<void> {
    if (!this.isPrivate()) return;
    await this.setPriorityFromWrapper(CONVERSATION_PRIORITIES.hidden, shouldCommit);
  }

  async unhideIfNeeded(shouldCommit = true): Promise<void> {
    if (this.getPriority() >= CONVERSATION_PRIORITIES.default) return;
    await this.setPriorityFromWrapper(CONVERSATION_PRIORITIES.default, shouldCommit);
  }

  /** Returns true if we have accepted the conversation. */
  isApproved(): boolean {
    return Boolean(this.getContact()?.approved ?? this.get('isApproved'));
  }

  async setIsApproved(isApproved: boolean, shouldCommit = true): Promise<void> {
    if (!this.isPrivate() && !this.isClosedGroupV2()) return;
    const isNew = isApproved !== this.isApproved();
    const old = { isApproved: this.get('isApproved') };
    if (!this.change({ isApproved }) && !isNew) return;
    log.debug(`Setting ${ed25519Str(this.id)} isApproved to: ${isApproved}`);
    if (shouldCommit) await this.commitOrUndo(old);
    if (isApproved) tell('requestAccepted', this.id);
  }

  /** Returns true if the other person has accepted our message request or has written to us. */
  didApproveMe(): boolean {
    return Boolean(this.getContact()?.approvedMe ?? this.get('didApproveMe'));
  }

  async setDidApproveMe(didApproveMe: boolean, shouldCommit = true): Promise<void> {
    if (!this.isPrivate()) return;
    const isNew = didApproveMe !== this.didApproveMe();
    if (!this.change({ didApproveMe }) && !isNew) return;
    log.debug(`Setting ${ed25519Str(this.id)} didApproveMe to: ${didApproveMe}`);
    if (shouldCommit) await this.commit();
  }

  isIncomingRequest(): boolean {
    const group = PubKey.is03Pubkey(this.id) && UserGroupsWrapperActions.getCachedGroup(this.id);
    return hasValidIncomingRequestValues({
      ...this.getRequestValues(),
      id: this.id,
      invitePending: group ? group.invitePending : false,
      priority: this.getPriority(),
    });
  }

  isOutgoingRequest(): boolean {
    return hasValidOutgoingRequestValues(this.getRequestValues());
  }

  hasOrigin(): boolean {
    return this.isClosedGroupV2() || this.isPrivateAndBlinded();
  }

  /** Returns who invited us to the group, or the community where the chat with a blinded id began. */
  getConversationIdOrigin(): string | undefined {
    if (!this.hasOrigin()) {
      const text =
        'getConversationIdOrigin can only be set with 03-group or blinded conversation (15 prefix)';
      log.warn(text);
      throw new Error(text);
    }
    return this.get('conversationIdOrigin');
  }

  async setOriginConversationID(origin: string | undefined, shouldCommit = true): Promise<void> {
    if (origin === this.getConversationIdOrigin()) return;
    if (origin && !PubKey.is05Pubkey(origin) && !OpenGroupUtils.isOpenGroupV2(origin)) {
      log.warn('tried to setOriginConversationID with invalid parameter:', origin);
      throw new Error('tried to setOriginConversationID with invalid parameter ');
    }
    this.change({ conversationIdOrigin: origin });
    if (shouldCommit) await this.commit();
  }

  async markAsUnread(isUnread: boolean, shouldCommit = true): Promise<void> {
    const old = { markedAsUnread: this.get('markedAsUnread') };
    const hasChanged = this.change({ markedAsUnread: Boolean(isUnread) });
    if (hasChanged && shouldCommit) await this.commitOrUndo(old);
  }

  /**
   * Returns the ids of the admins. For communities, these include hidden admins, and our account id if we are
   * an admin.
   */
  getGroupAdmins(): string[] {
    if (this.isClosedGroupV2()) return selectLibGroupAdminsOutsideRedux(this.id);
    return this.get('groupAdmins') ?? [];
  }

  isAdmin(pubKey: string): boolean {
    if (!this.isGroup()) return false;
    if (!pubKey) throw new Error('isAdmin() pubKey is falsy');
    return this.getGroupAdmins().includes(pubKey);
  }

  weAreAdminUnblinded(): boolean {
    return this.isAdmin(UserUtils.getOurPubKeyStrFromCache());
  }

  isModerator(pubKey: string): boolean {
    if (!pubKey) throw new Error('isModerator() pubKey is falsy');
    return this.isOpenGroupV2() && getRoomInfo(this.id).moderators.includes(pubKey);
  }

  /** Stores the list of admins. Returns true if it has changed. */
  async updateGroupAdmins(admins: string[], shouldCommit = true): Promise<boolean> {
    const sorted = [...new Set(admins)].sort();
    if (isEqual(sorted, [...new Set(this.getGroupAdmins())].sort())) return false;
    this.change({ groupAdmins: sorted });
    if (shouldCommit) await this.commit();
    return true;
  }

  /**
   * Stores when a member of a community switched message requests off. A `timestamp` of 0 means that they
   * accept requests.
   */
  async updateBlocksTolvanMsgReqsTimestamp(timestamp: number, shouldCommit = true): Promise<void> {
    const known = this.get('blocksTolvanMsgReqsTimestamp') ?? 0;
    if (!PubKey.isBlinded(this.id) || (timestamp !== 0 && timestamp <= known)) return;
    if (this.change({ blocksTolvanMsgReqsTimestamp: timestamp }) && shouldCommit) {
      await this.commit();
    }
  }

  hasReactions(): boolean {
    if (this.isOpenGroupV2()) {
      return roomHasReactionsEnabled(OpenGroupData.getV2OpenGroupRoom(this.id));
    }
    // Community servers accept only texts in direct messages, so a reaction there would never arrive.
    return !this.isPrivate() || (this.isApproved() && !this.isPrivateAndBlinded());
  }

  /** Returns the id by which the other members know us. */
  getUsInThatConversation(): string {
    return getUsBlindedInThatServer(this.id) ?? UserUtils.getOurPubKeyStrFromCache();
  }

  toOpenGroupV2(): OpenGroupRequestCommonType {
    if (!this.isOpenGroupV2()) {
      throw new Error('tried to run toOpenGroup for not public group v2');
    }
    return OpenGroupUtils.getOpenGroupV2FromConversationId(this.id);
  }

  /** Returns the name for texts, notifications and mentions. It is never empty. */
  getNicknameOrRealUsernameOrPlaceholder(): string {
    return this.getNicknameOrRealUsername() || getPlaceholderName(this);
  }

  getConversationModelProps(): ConversationModelProps {
    return getConversationModelProps(this);
  }

  /** Reports changes of this conversation to the screens, together with changes of others. */
  triggerUIRefresh(): void {
    triggerUIRefresh(this);
  }

  /**
   * Runs the callback after all earlier jobs of this conversation, even if these have failed. A job that
   * hangs fails after a time-out.
   */
  queueJob<T>(callback: () => T | Promise<T>): Promise<T> {
    return this.jobs.add(createTaskWithTimeout(callback, `conversation ${this.idForLogging()}`));
  }

  /**
   * Saves the conversation. If that fails, for example on a full disk, restores the given old values and
   * throws, so that no screen shows the change.
   */
  private async commitOrUndo(old: Partial<ConversationAttributes>): Promise<void> {
    try {
      await this.commit();
    } catch (error) {
      this[privateSet](old);
      throw error;
    }
  }

  /** Sets the given fields. Returns true if a value has changed. */
  private change(changes: Partial<ConversationAttributes>): boolean {
    const differs = Object.entries(changes).some(
      ([key, value]) => !isEqual(this.get(key as keyof ConversationAttributes), value),
    );
    if (differs) this[privateSet](changes);
    return differs;
  }

  /**
   * Returns the contact in our configuration. Its values take precedence over the stored record, since
   * another device may have changed them.
   */
  private getContact(): Contact | undefined {
    const isAccount = this.isPrivate() && PubKey.is05Pubkey(this.id);
    return isAccount ? getContactCached(this.id) : undefined;
  }

  private getRequestValues() {
    return {
      isMe: this.isMe(),
      isApproved: this.isApproved(),
      didApproveMe: this.didApproveMe(),
      isBlocked: this.isBlocked(),
      isPrivate: this.isPrivate(),
      activeAt: this.getActiveAt(),
    };
  }
}
