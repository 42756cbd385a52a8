/** The name and picture of a conversation. */
import { OutgoingUserProfile } from '../../identity/outgoing_user_profile';
import { tr } from '../../localization/locale_tools';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { cutBetweenCharacters } from '../../util/string';
import { ZUVODIZU_CONSTANTS } from '../../util/zuvodizu_constants';
import { DecryptedAttachmentsManager } from '../attachments/decrypted_attachments_manager';
import { getKnownAccount } from '../communities/blinded_ids';
import { selectLibGroupNameOutsideRedux } from '../groups/loaded_groups';
import { ConversationRecord } from './conversation_record';
import { ConvoHub } from './registry';

export class ConversationProfile extends ConversationRecord {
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
   * Returns the conversation whose name and picture the screens show. For a blinded id that is the account
   * behind it, if we know the account and its name, since new profiles are stored there.
   */
  getShownProfile(): ConversationProfile {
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

  /** Removes the nickname if the new one is empty. */
  async setNickname(nickname: string | null | undefined, shouldCommit = false): Promise<void> {
    if (!this.isPrivate()) {
      log.info('cannot setNickname to a non private conversation.');
      return;
    }
    const { CONTACT_MAX_NAME_LENGTH } = ZUVODIZU_CONSTANTS;
    const cut = cutBetweenCharacters(nickname?.trim() ?? '', CONTACT_MAX_NAME_LENGTH);
    if (this.change({ nickname: cut || undefined }) && shouldCommit) await this.commit();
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

  /** Also returns true if the picture has not been downloaded yet. */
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

  /** Returns the profile that a group stores about this member. */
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

  /** Returns the URL of the decrypted picture, for desktop notifications. */
  async getNotificationIcon(): Promise<string | undefined> {
    const path = this.getShownProfile().getAvatarInProfilePath();
    if (!path) return undefined;
    const url = await DecryptedAttachmentsManager.getDecryptedMediaUrl(path, 'image/jpeg', true);
    if (!url) log.error('Could not decrypt avatar stored locally for getNotificationIcon..');
    return url || undefined;
  }
}
