/**
 * Add and remove admins of a community. Both functions show a notice with the result, and resolve to false if
 * the server refused any part of the change.
 */
import { tStripped } from '../../../localization/locale_tools';
import {
  tolvanV3AddAdmin,
  tolvanV3RemoveAdmins,
} from '../../../messaging/communities/requests/moderate';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { ToastUtils } from '../../../shared/notices';
import type { PubKey } from '../../../shared/pub_key';

export async function addAdmins(conversationId: string, people: PubKey[]): Promise<boolean> {
  const isDone = await tolvanV3AddAdmin(people, getRoom(conversationId));
  if (isDone) ToastUtils.pushUserAddedToModerators(getNames(people));
  else ToastUtils.pushFailedToAddAsModerator();
  return isDone;
}

export async function removeAdmins(conversationId: string, people: PubKey[]): Promise<boolean> {
  // Read the names now: the next poll of the room may remove these people from our records.
  const names = getNames(people);
  const isDone = await tolvanV3RemoveAdmins(people, getRoom(conversationId));
  if (isDone) ToastUtils.pushUserRemovedFromModerators(names);
  else ToastUtils.pushFailedToRemoveFromModerator(names);
  return isDone;
}

const getRoom = (conversationId: string) =>
  ConvoHub.use().getOrThrow(conversationId).toOpenGroupV2();

const getNames = (people: PubKey[]) =>
  people.map(
    ({ key }) =>
      ConvoHub.use().get(key)?.getNicknameOrRealUsernameOrPlaceholder() ?? tStripped('unknown'),
  );
