/**
 * The model of a conversation: a direct chat, note-to-self, a group or a community. Functions that send,
 * fetch or delete something are in files of their own.
 */
import isEqual from 'lodash/isEqual.js';
import type { Contact } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { Data } from '../../data/data';
import { UserUtils } from '../../identity/user';
import { roomHasReactionsEnabled } from '../../shared/config_records';
import {
  CONVERSATION_PRIORITIES,
  type ConversationAttributes,
  type ConversationModelProps,
} from '../../shared/conversation_records';
import { PubKey } from '../../shared/pub_key';
import type { ConversationMemoryDetails } from '../../shared/sql_operations';
import { JobQueue } from '../../util/job_queue';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { createTaskWithTimeout } from '../../util/task_with_timeout';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from '../communities/addresses';
import { getUsBlindedInThatServer } from '../communities/blinded_ids';
import { getRoomInfo } from '../communities/room_infos';
import { OpenGroupData } from '../communities/rooms';
import { getContactCached } from '../config_sync/mirrors/cached_contacts';
import { VessaUtilConvoInfoVolatile } from '../config_sync/mirrors/convo_info_volatile';
import { selectLibGroupAdminsOutsideRedux } from '../groups/loaded_groups';
import { ConvoTypeNarrow, fillConvoAttributesWithDefaults } from './attributes';
import { ConversationProfile } from './conversation_profile';
import { hasValidIncomingRequestValues, hasValidOutgoingRequestValues } from './message_requests';
import { getPlaceholderName } from './placeholder_name';
import { getConversationModelProps } from './render_props';
import { triggerUIRefresh } from './ui_refresh';

export class ConversationModel extends ConversationProfile {
  /** resolves once a new conversation is stored */
  initialPromise: Promise<void> = Promise.resolve();
  /** set while the other side is typing */
  typingTimer: ReturnType<typeof setTimeout> | undefined;
  unreadDetails: { unreadCount: number; mentionedUs: boolean } | undefined;
  private readonly jobs = new JobQueue();

  constructor(record: ConversationAttributes) {
    super(fillConvoAttributesWithDefaults(record));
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

  /** Returns true if the priority has changed. */
  async setPriorityFromWrapper(priority: number, shouldCommit = true): Promise<boolean> {
    const isNew = priority !== this.getPriority();
    // set the attribute even if the contact has this value already: with an old attribute, our configuration
    // would ignore the next change as outdated
    if (!this.change({ priority }) && !isNew) return false;
    // note-to-self is not a contact
    if (this.isMe()) await UserConfigWrapperActions.setPriority(priority);
    if (shouldCommit) await this.commit();
    return true;
  }

  /** Also pins hidden conversations. */
  togglePinned(shouldCommit = true): Promise<boolean> {
    const { default: normal, pinned } = CONVERSATION_PRIORITIES;
    return this.setPriorityFromWrapper(this.isPinned() ? normal : pinned, shouldCommit);
  }

  /** Does nothing for groups and communities, which can't be hidden. */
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
    if (!this.change({ isApproved }) && !isNew) return;
    log.debug(`Setting ${ed25519Str(this.id)} isApproved to: ${isApproved}`);
    if (shouldCommit) await this.commit();
  }

  /** Returns true if the other side has accepted us. */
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

  async setOriginConversationID(origin: string | undefined, shouldCommit: boolean): Promise<void> {
    if (origin === this.getConversationIdOrigin()) return;
    if (origin && !PubKey.is05Pubkey(origin) && !OpenGroupUtils.isOpenGroupV2(origin)) {
      log.warn('tried to setOriginConversationID with invalid parameter:', origin);
      throw new Error('tried to setOriginConversationID with invalid parameter ');
    }
    this.change({ conversationIdOrigin: origin });
    if (shouldCommit) await this.commit();
  }

  async markAsUnread(isUnread: boolean, shouldCommit = true): Promise<void> {
    const hasChanged = this.change({ markedAsUnread: Boolean(isUnread) });
    if (hasChanged && shouldCommit) await this.commit();
  }

  /** For communities, this includes hidden admins, and our account id if we are an admin. */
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

  /** Returns true if the list of admins has changed. */
  async updateGroupAdmins(admins: string[], shouldCommit: boolean): Promise<boolean> {
    const sorted = [...new Set(admins)].sort();
    if (isEqual(sorted, [...new Set(this.getGroupAdmins())].sort())) return false;
    this.change({ groupAdmins: sorted });
    if (shouldCommit) await this.commit();
    return true;
  }

  /** `timestamp` is when a member of a community switched off message requests, or 0 if they are allowed. */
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
    return !this.isPrivate() || this.isApproved();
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

  /** For texts, notifications and mentions. Never returns an empty name. */
  getNicknameOrRealUsernameOrPlaceholder(): string {
    return this.getNicknameOrRealUsername() || getPlaceholderName(this);
  }

  getConversationModelProps(): ConversationModelProps {
    return getConversationModelProps(this);
  }

  /** Updates the screens, together with changes of other conversations. */
  triggerUIRefresh(): void {
    triggerUIRefresh(this);
  }

  /** Updates the number of unread messages. Reads it from the database if it is not given. */
  async refreshInMemoryDetails(given?: ConversationMemoryDetails): Promise<void> {
    if (!VessaUtilConvoInfoVolatile.isConvoToStoreInWrapper(this)) return;
    const details = given ?? (await Data.fetchConvoMemoryDetails(this.id));
    const { unreadCount, mentionedUs } = details;
    if (isEqual(this.unreadDetails, { unreadCount, mentionedUs })) return;
    this.unreadDetails = { unreadCount, mentionedUs };
    this.triggerUIRefresh();
  }

  /**
   * Runs the callback after all earlier jobs of this conversation, even if these have failed. A job that
   * hangs fails after a time-out.
   */
  queueJob<T>(callback: () => T | Promise<T>): Promise<T> {
    return this.jobs.add(createTaskWithTimeout(callback, `conversation ${this.idForLogging()}`));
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
