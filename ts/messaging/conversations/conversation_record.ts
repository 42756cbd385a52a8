/** Getters and setters for the record of a conversation. */
import isEqual from 'lodash/isEqual.js';
import { UserUtils } from '../../identity/user';
import { assertUnreachable, type DisappearingMode } from '../../shared/config_records';
import {
  type ConversationAttributes,
  type ConversationInteractionStatus,
  type ConversationInteractionType,
  type ConversationNotificationSettingType,
  ConversationTypeEnum,
  type LastMessageStatus,
} from '../../shared/conversation_records';
import { PubKey } from '../../shared/pub_key';
import { ed25519Str } from '../../util/string';
import { OpenGroupUtils } from '../communities/addresses';
import {
  getLibGroupKickedOutsideRedux,
  selectLibGroupMembersOutsideRedux,
} from '../groups/loaded_groups';
import { Model } from '../model';
import { privateSet } from '../model_friends';
import { isDirectConversation, isOpenOrClosedGroup } from './attributes';
import { BlockedNumberController } from './blocked_contacts';
import { Convo } from './commit';

/**
 * Both fields travel together: `setLastMessageInteraction` writes them in one change, so a stored
 * type is not left beside the status of an earlier interaction.
 */
interface LastInteraction {
  type: ConversationInteractionType;
  status: ConversationInteractionStatus;
}

/** Setters only change the model. Call `commit` to save the changes. */
export class ConversationRecord extends Model<ConversationAttributes> {
  isMe(): boolean {
    return UserUtils.isUsFromCache(this.id);
  }

  isPrivate(): boolean {
    return isDirectConversation(this.get('type'));
  }

  isPrivateAndBlinded(): boolean {
    return this.isPrivate() && PubKey.isBlinded(this.id);
  }

  /** Also returns true for communities. */
  isGroup(): boolean {
    return isOpenOrClosedGroup(this.get('type'));
  }

  isOpenGroupV2(): boolean {
    // Looks at the id alone, not at the stored type, whereas `isClosedGroupV2` needs both to
    // match.
    return OpenGroupUtils.isOpenGroupV2(this.id);
  }

  isClosedGroupV2(): boolean {
    return this.get('type') === ConversationTypeEnum.GROUPV2 && PubKey.is03Pubkey(this.id);
  }

  /** Also returns true for legacy groups. */
  isClosedGroup(): boolean {
    // Communities and legacy groups share the type GROUP, as `idForLogging` shows, so the type
    // alone can't tell them apart. The 05 prefix of the id decides.
    const isLegacyGroup =
      this.get('type') === ConversationTypeEnum.GROUP && PubKey.is05Pubkey(this.id);
    return isLegacyGroup || this.isClosedGroupV2();
  }

  isBlocked(): boolean {
    // Note-to-self never counts as blocked, whatever the block list holds. An empty id returns
    // here too, before any lookup.
    if (!this.id || this.isMe()) return false;
    // For a community the result is false without asking the block list.
    return (this.isPrivate() || this.isClosedGroup()) && BlockedNumberController.isBlocked(this.id);
  }

  isActive(): boolean {
    // A time of 0 counts as inactive, just like a missing one.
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
        // `isOpenGroupV2` has to be asked here because GROUP covers both kinds. Community ids are
        // logged whole, while the other ids pass through `ed25519Str`.
        return this.isOpenGroupV2() ? `comm:${this.id}` : `group_legacy:${ed25519Str(this.id)}`;
      default:
        return assertUnreachable(type, `idForLogging case not handled for type:"${type}"`);
    }
  }

  getNotificationsFor(): ConversationNotificationSettingType {
    // A conversation without a stored setting notifies about everything.
    return this.get('triggerNotificationsFor') ?? 'all';
  }

  setNotificationsFor(setting: ConversationNotificationSettingType): void {
    this.change({ triggerNotificationsFor: setting });
  }

  getExpirationMode(): DisappearingMode | undefined {
    return this.get('expirationMode');
  }

  /** In seconds. */
  getExpireTimer(): number | undefined {
    return this.get('expireTimer');
  }

  setExpirationArgs({ mode, expireTimer }: { mode: DisappearingMode; expireTimer: number }): void {
    // Mode and timer go into one change, so if just one of them differs, both are still written
    // together and `change` reports a single result.
    this.change({ expirationMode: mode, expireTimer });
  }

  getIsExpired03Group(): boolean {
    // The prefix is checked on reading as well as in the setter, so a flag stored under another
    // kind of id is ignored.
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
    // Without an interaction both fields become null, not undefined. `change` tells the two apart,
    // so clearing fields that were never set still counts as a change.
    this.change({
      lastMessageInteractionType: interaction?.type ?? null,
      lastMessageInteractionStatus: interaction?.status ?? null,
    });
  }

  /** In milliseconds. */
  getActiveAt(): number | undefined {
    return this.get('active_at');
  }

  setActiveAt(timestamp: number): void {
    // Stores the time as given, even if it is earlier than the current one.
    this.change({ active_at: timestamp });
  }

  getMembers(): string[] {
    return this.get('members') ?? [];
  }

  setMembers(members: string[]): void {
    // The order of the ids matters to `change`: replacing [a, b] with [b, a] counts as a change.
    this.change({ members });
  }

  getGroupMembers(): string[] {
    // The members of these groups come from the loaded group, not from the `members` field, so
    // `setMembers` doesn't affect this result. Direct chats and communities get an empty list.
    if (this.isClosedGroupV2()) return selectLibGroupMembersOutsideRedux(this.id);
    return this.isClosedGroup() ? this.getMembers() : [];
  }

  /** In milliseconds. */
  getLastJoinedTimestamp(): number {
    return this.isClosedGroup() ? (this.get('lastJoinedTimestamp') ?? 0) : 0;
  }

  setLastJoinedTimestamp(timestamp: number): void {
    this.change({ lastJoinedTimestamp: timestamp });
  }

  getLeft(): boolean {
    return Boolean(this.get('left'));
  }

  setLeft(hasLeft: boolean): void {
    this.change({ left: hasLeft });
  }

  isMarkedUnread(): boolean {
    return Boolean(this.get('markedAsUnread'));
  }

  /** Saves the conversation in the database and in our configuration, and updates the screens. */
  commit(): Promise<void> {
    return Convo.commitConversationAndRefreshWrapper(this.id);
  }

  /** Returns true if a value has changed. */
  protected change(changes: Partial<ConversationAttributes>): boolean {
    // Values are compared by content, so an equal copy of an array is no change. Only the given
    // keys are checked: a key passed as undefined can clear a field, while an omitted key stays as
    // it is. An empty object returns false.
    const differs = Object.entries(changes).some(
      ([key, value]) => !isEqual(this.get(key as keyof ConversationAttributes), value),
    );
    // One differing value is enough to write all given fields. With a stored timer of 60, passing
    // the same mode and a timer of 30 sets both and returns true; passing 60 again writes nothing.
    // Callers can use the result to skip a needless `commit`, as `setNickname` does.
    if (differs) this[privateSet](changes);
    return differs;
  }
}
