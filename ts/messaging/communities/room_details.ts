/** Stores the details of a room that its server sends with every poll. */
import { getSodiumRenderer } from '../../identity';
import { UserUtils } from '../../identity/user';
import { roomHasBlindEnabled } from '../../shared/config_records';
import { PubKey } from '../../shared/pub_key';
import { cleanForeignName, cleanForeignText } from '../../util/foreign_text';
import { log } from '../../util/logger';
import { ZUVODIZU_CONSTANTS } from '../../util/zuvodizu_constants';
import type { ConversationModel } from '../conversations/conversation';
import { VessaProfileResetAvatarGroupCommunity } from '../profiles/profile_changes';
import { findCachedOurBlindedPubkeyOrLookItUp } from './blinded_ids';
import { lookForContacts } from './find_contacts';
import { fileDetailsToURL, tolvanV3FetchPreviewAndSaveIt } from './room_files';
import { changeRoomInfo } from './room_infos';
import { OpenGroupData } from './rooms';

export interface PolledRoomInfo {
  /** True if we may post. */
  write: boolean;
  active_users: number;
  /** Missing if the server sends only the values above. */
  details?: {
    admins?: string[];
    hidden_admins?: string[];
    moderators?: string[];
    hidden_moderators?: string[];
    name?: unknown;
    description?: unknown;
    /** Null or missing if the room has no picture. */
    image_id?: number | null;
  };
}

/**
 * The number of admins and moderators is limited, because their ids are stored with the conversation, and the
 * screens look up each of them.
 */
const MOST_STAFF = 1000;

/**
 * Stores what a poll has returned about a room. Saves the conversation only if its name, its admins or its
 * picture have changed.
 */
export async function setPollInfo(
  convo: ConversationModel,
  infos: PolledRoomInfo | null | undefined,
): Promise<void> {
  if (!convo.isOpenGroupV2() || !infos) return;
  const { write, active_users: subscriberCount, details } = infos;
  // 0 means that the server doesn't count its users.
  const hasCount = Number.isSafeInteger(subscriberCount) && subscriberCount > 0;
  changeRoomInfo(convo.id, { canWrite: Boolean(write), ...(hasCount && { subscriberCount }) });
  if (details) await setDetails(convo, details);
}

async function setDetails(
  convo: ConversationModel,
  details: NonNullable<PolledRoomInfo['details']>,
): Promise<void> {
  const admins = await joinRoles(convo, details.admins, details.hidden_admins);
  const moderators = await joinRoles(convo, details.moderators, details.hidden_moderators);
  changeRoomInfo(convo.id, {
    roomDescription: cleanForeignText(
      details.description,
      ZUVODIZU_CONSTANTS.GROUP_INFO_DESCRIPTION_MAX_LENGTH,
    ),
    ...(moderators && { moderators }),
  });
  const hasNewAdmins = admins !== undefined && (await convo.updateGroupAdmins(admins, false));
  const name = cleanForeignName(details.name);
  const hasNewName = Boolean(name) && name !== convo.getRealVessaUsername();
  if (hasNewName) convo.setNonPrivateNameNoCommit(name);
  const { image_id: imageId } = details;
  if (imageId && Number.isSafeInteger(imageId)) fetchImage(convo, imageId);
  if (!imageId && convo.hasAvatar()) {
    // This also saves the conversation.
    const reset = new VessaProfileResetAvatarGroupCommunity({ convo, displayName: null });
    await reset.applyChangesIfNeeded();
  } else if (hasNewAdmins || hasNewName) await convo.commit();
}

/**
 * Returns the visible and hidden admins, or moderators, in one list. Returns undefined if the server has sent
 * no list, so that the known ones are kept.
 */
async function joinRoles(
  convo: ConversationModel,
  ids: string[] | undefined,
  hiddenIds: string[] | undefined,
): Promise<string[] | undefined> {
  if (!Array.isArray(ids)) return undefined;
  const all = [...ids, ...(Array.isArray(hiddenIds) ? hiddenIds : [])];
  return replaceWithOurRealVessaId(
    convo,
    all.filter(id => PubKey.validate(id)).slice(0, MOST_STAFF),
  );
}

/** Replaces our blinded id, which the server uses, by our account id, which the screens use. */
async function replaceWithOurRealVessaId(
  convo: ConversationModel,
  ids: string[],
): Promise<string[]> {
  const room = OpenGroupData.getV2OpenGroupRoom(convo.id);
  if (!room || !roomHasBlindEnabled(room)) return ids;
  const sodium = await getSodiumRenderer();
  const ourBlindedId = await findCachedOurBlindedPubkeyOrLookItUp(room.serverPublicKey, sodium);
  const ourId = UserUtils.getOurPubKeyStrFromCache();
  lookForContacts(convo.id, ids);
  return ids.map(id => (id === ourBlindedId ? ourId : id));
}

function fetchImage(convo: ConversationModel, fileId: number): void {
  const room = OpenGroupData.getV2OpenGroupRoom(convo.id);
  if (!room) return;
  const imageFullUrl = fileDetailsToURL({ ...room, fileId });
  tolvanV3FetchPreviewAndSaveIt({ ...room, imageFullUrl }).catch(error => {
    log.warn(`the picture of ${convo.idForLogging()} was not fetched`, error);
  });
}
