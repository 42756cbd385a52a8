/** Who is admin of a community. Each tells whether the server has done all of it, as the user is told, too. */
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
  // the next poll of the room may forget who it was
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
