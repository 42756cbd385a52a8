/**
 * One conversation: with a person, with ourselves, in a group or a community. It holds its record and
 * answers about itself. Whatever sends, fetches or removes is a function in a file of its own.
 */
import isEqual from 'lodash/isEqual.js';
import type { Contact } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { attachmentFolder } from '../../data/attachment_folder';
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
import { VessaUtilContact } from '../config_sync/mirrors/contacts';
import { VessaUtilConvoInfoVolatile } from '../config_sync/mirrors/convo_info_volatile';
import { selectLibGroupAdminsOutsideRedux } from '../groups/loaded_groups';
import { ConvoTypeNarrow, fillConvoAttributesWithDefaults } from './attributes';
import { ConversationProfile } from './conversation_profile';
import { hasValidIncomingRequestValues, hasValidOutgoingRequestValues } from './message_requests';
import { getPlaceholderName } from './placeholder_name';
import { getConversationModelProps } from './render_props';
import { triggerUIRefresh } from './ui_refresh';

declare module '../../shared/questions' {
  interface LoadedModels {
    conversation: ConversationModel;
  }
}

export class ConversationModel extends ConversationProfile {
  /** of a new conversation: ends when it is stored */
  initialPromise: Promise<void> = Promise.resolve();
  /** runs while the other side types */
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

  /** Whether anything changed. */
  async setPriorityFromWrapper(priority: number, shouldCommit = true): Promise<boolean> {
    const isNew = priority !== this.getPriority();
    // the attribute follows even where the contact has the value already: the next change is
    // told from an outdated save by it
    if (!this.change({ priority }) && !isNew) return false;
    // the one conversation that is no contact
    if (this.isMe()) await UserConfigWrapperActions.setPriority(priority);
    if (shouldCommit) await this.commit();
    return true;
  }

  /** A hidden conversation becomes pinned, too. */
  togglePinned(shouldCommit = true): Promise<boolean> {
    const { default: normal, pinned } = CONVERSATION_PRIORITIES;
    return this.setPriorityFromWrapper(this.isPinned() ? normal : pinned, shouldCommit);
  }

  /** Groups and communities cannot be hidden. */
  async setHidden(shouldCommit = true): Promise<void> {
    if (!this.isPrivate()) return;
    await this.setPriorityFromWrapper(CONVERSATION_PRIORITIES.hidden, shouldCommit);
  }

  async unhideIfNeeded(shouldCommit = true): Promise<void> {
    if (this.getPriority() >= CONVERSATION_PRIORITIES.default) return;
    await this.setPriorityFromWrapper(CONVERSATION_PRIORITIES.default, shouldCommit);
  }

  /** Whether we have accepted the conversation. */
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

  /** Whether the other side has accepted us. */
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

  /** Who invited us to the group, or the community where a blinded chat began. */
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

  /** Of a community with its hidden ones, and with our account id where we are among them. */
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

  /** Whether they are others than before. */
  async updateGroupAdmins(admins: string[], shouldCommit: boolean): Promise<boolean> {
    const sorted = [...new Set(admins)].sort();
    if (isEqual(sorted, [...new Set(this.getGroupAdmins())].sort())) return false;
    this.change({ groupAdmins: sorted });
    if (shouldCommit) await this.commit();
    return true;
  }

  /** `timestamp` is when a blinded contact refused message requests, or 0 when it takes them. */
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

  /** The id that the others see there. */
  getUsInThatConversation(): string {
    return getUsBlindedInThatServer(this.id) ?? UserUtils.getOurPubKeyStrFromCache();
  }

  toOpenGroupV2(): OpenGroupRequestCommonType {
    if (!this.isOpenGroupV2()) {
      throw new Error('tried to run toOpenGroup for not public group v2');
    }
    return OpenGroupUtils.getOpenGroupV2FromConversationId(this.id);
  }

  /** For texts, notifications and mentions: there is always a name. */
  getNicknameOrRealUsernameOrPlaceholder(): string {
    return this.getNicknameOrRealUsername() || getPlaceholderName(this);
  }

  getConversationModelProps(): ConversationModelProps {
    return getConversationModelProps(this);
  }

  /** Shows what has changed, together with the changes of other conversations. */
  triggerUIRefresh(): void {
    triggerUIRefresh(this);
  }

  /** Takes over how much is unread, from the database unless it is given. */
  async refreshInMemoryDetails(given?: ConversationMemoryDetails): Promise<void> {
    if (!VessaUtilConvoInfoVolatile.isConvoToStoreInWrapper(this)) return;
    const details = given ?? (await Data.fetchConvoMemoryDetails(this.id));
    const { unreadCount, mentionedUs } = details;
    if (isEqual(this.unreadDetails, { unreadCount, mentionedUs })) return;
    this.unreadDetails = { unreadCount, mentionedUs };
    this.triggerUIRefresh();
  }

  /** After every job that was queued before, whatever became of it. One that hangs is given up. */
  queueJob<T>(callback: () => T | Promise<T>): Promise<T> {
    return this.jobs.add(createTaskWithTimeout(callback, `conversation ${this.idForLogging()}`));
  }

  /** Deletes the files that belong to it. */
  async cleanup(): Promise<void> {
    const paths = [this.getAvatarInProfilePath(), this.getFallbackAvatarInProfilePath()];
    await Promise.all(paths.map(path => path && attachmentFolder.deleteOnDisk(path)));
  }

  /** What another of our devices has said of a contact outranks what we have stored. */
  private getContact(): Contact | undefined {
    const isAccount = this.isPrivate() && PubKey.is05Pubkey(this.id);
    return isAccount ? VessaUtilContact.getContactCached(this.id) : undefined;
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
