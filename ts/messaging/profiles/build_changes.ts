/** Makes of each source of a person's profile the change that it asks for. */

import type { PellamService } from '../../../protos';
import type { Contact, GroupMember, ProfilePicture } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { longOrNumberToNumber } from '../../util/long_or_number_to_number';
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
}) => buildFromStored(source.convo, source.member);

export async function buildPrivateProfileChangeFromUserProfileUpdate(
  ourConvo: ConversationModel,
): Promise<VessaProfileChanges> {
  const { profilePic, ...ourProfile } = getCachedUserConfig();
  return buildFromStored(ourConvo, { ...ourProfile, profilePicture: profilePic });
}

/** Nothing when the message came without a profile. */
function buildFromSent(
  convo: ConversationModel,
  { profile, profileKey }: SentProfile,
): VessaProfileChanges | null {
  const { displayName, profilePicture, lastProfileUpdateSeconds } = profile ?? {};
  if (!displayName && !profilePicture && !lastProfileUpdateSeconds) return null;
  return buildFromStored(convo, {
    name: displayName ?? null,
    profilePicture: { url: profilePicture ?? null, key: profileKey ?? null },
    profileUpdatedSeconds: longOrNumberToNumber(lastProfileUpdateSeconds ?? 0),
  });
}

/** Whoever has a picture sends it with every profile: one without takes the known picture away. */
function buildFromStored(convo: ConversationModel, profile: StoredProfile): VessaProfileChanges {
  const { url: avatarPointer, key: profileKey } = profile.profilePicture;
  const change = {
    convo,
    displayName: profile.name,
    profileUpdatedAtSeconds: profile.profileUpdatedSeconds,
  };
  return avatarPointer && profileKey
    ? new VessaProfileSetAvatarBeforeDownloadPrivate({ ...change, avatarPointer, profileKey })
    : new VessaProfileResetAvatarPrivate(change);
}
