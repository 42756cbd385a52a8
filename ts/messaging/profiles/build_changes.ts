/** Builds profile changes from the profiles that messages, contacts, groups and our configuration contain. */

import type { PellamService } from '../../../protos';
import type { Contact, GroupMember, ProfilePicture } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { cleanForeignName } from '../../util/foreign_text';
import { Timestamp } from '../../util/timestamp';
import { getCachedUserConfig } from '../../webworker/wrappers/user_config';
import type { ConversationModel } from '../conversations/conversation';
import {
  type VessaProfileChanges,
  VessaProfileResetAvatarPrivate,
  VessaProfileSetAvatarBeforeDownloadPrivate,
} from './profile_changes';

type SentProfile = Pick<PellamService.IDataMessage, 'profile' | 'profileKey'>;

interface StoredProfile {
  name: string | null;
  profilePicture: ProfilePicture;
  profileUpdatedSeconds: number;
}

export const buildPrivateProfileChangeFromMsgRequestResponse = (source: {
  convo: ConversationModel;
  messageRequestResponse: SentProfile;
}) => buildFromSent(source.convo, source.messageRequestResponse);

export const buildPrivateProfileChangeFromSwarmDataMessage = (source: {
  convo: ConversationModel;
  dataMessage: SentProfile;
}) => buildFromSent(source.convo, source.dataMessage);

export const buildPrivateProfileChangeFromContactUpdate = (source: {
  convo: ConversationModel;
  contact: Contact;
}) => buildFromStored(source.convo, source.contact);

export const buildPrivateProfileChangeFromMetaGroupMember = (source: {
  convo: ConversationModel;
  member: GroupMember;
  // An admin has entered this profile. Leave out its date, so that any profile from the member replaces it.
}) => buildFromStored(source.convo, { ...source.member, profileUpdatedSeconds: 0 });

export async function buildPrivateProfileChangeFromUserProfileUpdate(
  ourConvo: ConversationModel,
): Promise<VessaProfileChanges> {
  const { profilePic, ...ourProfile } = getCachedUserConfig();
  return buildFromStored(ourConvo, { ...ourProfile, profilePicture: profilePic });
}

/**
 * Builds the change that saves the profile from a received message. Returns null if the message contains no
 * profile.
 */
function buildFromSent(
  convo: ConversationModel,
  { profile, profileKey }: SentProfile,
): VessaProfileChanges | null {
  const { displayName, profilePicture, lastProfileUpdateSeconds } = profile ?? {};
  if (!displayName && !profilePicture && !lastProfileUpdateSeconds) return null;
  const updatedAt = new Timestamp({ value: lastProfileUpdateSeconds ?? 0 }).seconds();
  return buildFromStored(convo, {
    name: displayName ?? null,
    profilePicture: { url: profilePicture ?? null, key: profileKey ?? null },
    // If we stored a date in the future, all later profiles would count as outdated.
    profileUpdatedSeconds: Math.min(updatedAt, Math.floor(NetworkTime.now() / DURATION.SECONDS)),
  });
}

/**
 * Returns the change for a contact's profile. Contacts with a picture send it with every profile, so a
 * profile without one removes the stored picture.
 */
function buildFromStored(convo: ConversationModel, profile: StoredProfile): VessaProfileChanges {
  const { url: avatarPointer, key: profileKey } = profile.profilePicture;
  const change = {
    convo,
    displayName: cleanForeignName(profile.name) || null,
    profileUpdatedAtSeconds: profile.profileUpdatedSeconds,
  };
  // Ignore a picture without a valid URL. Otherwise the contact could not be added to groups.
  return avatarPointer && URL.canParse(avatarPointer) && profileKey
    ? new VessaProfileSetAvatarBeforeDownloadPrivate({ ...change, avatarPointer, profileKey })
    : new VessaProfileResetAvatarPrivate(change);
}
