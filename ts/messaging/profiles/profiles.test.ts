import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { GroupMember } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { DURATION } from '../../util/constants';
import { share } from '../../util/testing/share';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { AvatarDownload } from '../jobs/avatar_download';
import { startConversations } from '../testing/start_conversations';
import {
  buildPrivateProfileChangeFromMetaGroupMember,
  buildPrivateProfileChangeFromSwarmDataMessage,
} from './build_changes';
import {
  VessaDisplayNameOnlyPrivate,
  VessaProfileResetAvatarGroupCommunity,
  VessaProfileSetAvatarDownloadedAny,
} from './profile_changes';
import { ProfileManager } from './profile_manager';
import { shortenDisplayName } from './shorten_display_name';

const KEY = new Uint8Array(32).fill(7);
const PICTURE = 'https://files.example/1';

const page = share(startConversations, 'end');
let ben: ConversationModel;
const addAvatarDownloadJob = vi.spyOn(AvatarDownload, 'addAvatarDownloadJob');

beforeAll(async () => {
  addAvatarDownloadJob.mockResolvedValue();
  ben = await ConvoHub.use().getOrCreateAndWait(await page.makeId(2), 'private');
});
afterEach(() => addAvatarDownloadJob.mockClear());

async function receive(seconds: number, displayName: string, profilePicture?: string) {
  const profile = { displayName, profilePicture, lastProfileUpdateSeconds: seconds };
  const change = buildPrivateProfileChangeFromSwarmDataMessage({
    convo: ben,
    dataMessage: { profile, profileKey: profilePicture ? KEY : undefined } as never,
  });
  if (change) await ProfileManager.updateProfileOfContact(change);
  const downloads = addAvatarDownloadJob.mock.calls.length;
  addAvatarDownloadJob.mockClear();
  return [ben.getRealVessaUsername(), ben.getAvatarPointer(), downloads];
}

test('applies only newer profiles, and downloads each picture once', async () => {
  expect(await receive(0, 'Ben')).toEqual(['Ben', undefined, 0]);
  expect(await receive(100, 'Benjamin', PICTURE)).toEqual(['Benjamin', PICTURE, 1]);
  expect(await receive(100, 'Late', 'https://files.example/2')).toEqual(['Benjamin', PICTURE, 0]);
  expect(await receive(0, 'Undated')).toEqual(['Benjamin', PICTURE, 0]);

  await new VessaProfileSetAvatarDownloadedAny({
    convo: ben,
    displayName: null,
    avatarPath: 'a/1',
    fallbackAvatarPath: 'a/2',
    avatarPointer: PICTURE,
    profileKey: KEY,
  }).applyChangesIfNeeded();
  // A finished download does not change the date of the profile.
  expect(ben.getProfileUpdatedSeconds()).toBe(100);
  // Some devices send the date of the profile in milliseconds instead of seconds.
  expect(await receive(1_700_000_000_000, '', PICTURE)).toEqual(['Benjamin', PICTURE, 0]);
  expect(ben.getAvatarInProfilePath()).toBe('a/1');
  expect(await receive(1_700_000_001, 'Ben')).toEqual(['Ben', undefined, 0]);
  expect(ben.getAvatarInProfilePath()).toBeUndefined();

  const forGroup = () =>
    new VessaProfileResetAvatarGroupCommunity({ convo: ben, displayName: null });
  expect(forGroup).toThrow(': expected a group v2 conversations or a community');
});

test('ignores a received picture that has no valid URL, so that the contact can be added to groups', async () => {
  const later = ben.getProfileUpdatedSeconds() + 1;
  expect(await receive(later, 'Ben', 'no URL')).toEqual(['Ben', undefined, 0]);
  expect(ben.getPrivateProfileDetails().toProfilePicture()).toEqual({ url: null, key: null });
});

test('the profile that a member sends always replaces the name that an admin has entered', async () => {
  const convo = await ConvoHub.use().getOrCreateAndWait(await page.makeId(3), 'private');
  const profilePicture = { url: null, key: null };
  const member = { name: 'Pastor John', profilePicture, profileUpdatedSeconds: 3_800_000_000 };
  const fromAdmin = { convo, member: member as GroupMember };
  await buildPrivateProfileChangeFromMetaGroupMember(fromAdmin).applyChangesIfNeeded();
  expect(convo.getRealVessaUsername()).toBe('Pastor John');
  const send = async (displayName: string, lastProfileUpdateSeconds: number) => {
    const dataMessage = { profile: { displayName, lastProfileUpdateSeconds } } as never;
    const change = buildPrivateProfileChangeFromSwarmDataMessage({ convo, dataMessage });
    await change?.applyChangesIfNeeded();
    return convo.getRealVessaUsername();
  };
  expect(await send('Cem from 2090', 3_800_000_000)).toBe('Cem from 2090');
  const later = Date.now() + DURATION.MINUTES;
  vi.spyOn(Date, 'now').mockReturnValue(later);
  expect(await send('Cem', Math.floor(later / DURATION.SECONDS))).toBe('Cem');
  vi.mocked(Date.now).mockRestore();
});

test('if our own name is changed twice within a second, shows the newer one', async () => {
  const ours = await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
  expect(await ProfileManager.updateOurProfileDisplayName('Ada')).toBe('Ada');
  expect(await ProfileManager.updateOurProfileDisplayName(' Ada L. \u200b')).toBe('Ada L.');
  expect(ours.getRealVessaUsername()).toBe('Ada L.');

  // Another device has changed our name in the same second, and its name has won.
  const profileUpdatedAtSeconds = ours.getProfileUpdatedSeconds();
  const theirs = { convo: ours, displayName: 'Ada Lovelace', profileUpdatedAtSeconds };
  await new VessaDisplayNameOnlyPrivate(theirs).applyChangesIfNeeded();
  expect(ours.getRealVessaUsername()).toBe('Ada Lovelace');

  // This function is only for the time before there is an account. Here it throws, and our name stays the
  // same.
  await expect(ProfileManager.updateOurProfileDisplayNameOnboarding('Eve')).rejects.toThrow();
  expect(await UserConfigWrapperActions.getName()).toBe('Ada L.');
});

test.each([
  ['Adaeze 💛💛💛', 'Adaeze 💛💛💛'],
  ['Adaeze N 💛💛💛', 'Adaeze N 💛…'],
])('shortens the name %s to %s, without cutting an emoji in two', (name, expected) => {
  expect(shortenDisplayName(name)).toBe(expected);
});
