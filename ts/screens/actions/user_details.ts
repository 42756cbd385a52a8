/** Actions on a person: opening the card with their details, and copying their account id. */
import { getSodiumRenderer } from '../../identity';
import { getCachedNakedKeyFromBlindedNoServerPubkey } from '../../messaging/communities/blinded_ids';
import { findCachedBlindedMatchOrLookItUp } from '../../messaging/communities/blinded_matches';
import { OpenGroupData } from '../../messaging/communities/rooms';
import { ConvoHub } from '../../messaging/conversations/registry';
import { StoredMessages } from '../../messaging/messages/stored_messages';
import { KeyPrefixType, PubKey } from '../../shared/pub_key';
import { useIsPrivate } from '../../store/conversations/hooks';
import { useSelectedConversationKey } from '../../store/conversations/selected';
import { updateUserProfileModal } from '../../store/dialogs/slice';
import { dispatch } from '../../store/page_store';
import { copyBodyToClipboard } from './messages';

/**
 * Returns a function that shows a person's profile. Returns null for groups, and for blinded ids whose
 * account can't be found out.
 */
export function useShowUserDetailsCbFromConversation(
  conversationId: string | undefined,
): (() => void) | null {
  const isPrivate = useIsPrivate(conversationId);
  if (!conversationId || !isPrivate || isUnknowable(conversationId)) return null;
  return () => {
    const realVessaId = PubKey.isBlinded(conversationId)
      ? (getCachedNakedKeyFromBlindedNoServerPubkey(conversationId) ?? null)
      : null;
    dispatch(updateUserProfileModal({ conversationId, realVessaId }));
  };
}

/**
 * Returns a function that opens the details of a message's author. Only for messages of the open
 * conversation.
 */
export function useShowUserDetailsCbFromMessage():
  | ((message: { messageId: string }) => Promise<void>)
  | null {
  const selectedId = useSelectedConversationKey();
  if (!selectedId) return null;
  return async ({ messageId }) => {
    const sender = (await StoredMessages.getMessageById(messageId))?.getSource();
    if (!sender || isUnknowable(sender)) return;
    const isStranger = PubKey.isBlinded(sender) && ConvoHub.use().get(selectedId)?.isOpenGroupV2();
    const realVessaId = isStranger ? await findAccount(sender, selectedId) : null;
    dispatch(updateUserProfileModal({ conversationId: sender, realVessaId }));
  };
}

function isUnknowable(id: string): boolean {
  return id.startsWith(KeyPrefixType.blinded25);
}

/** Resolves to the account behind a blinded id, or to null if the account is unknown. */
async function findAccount(blindedId: string, communityId: string): Promise<string | null> {
  const room = OpenGroupData.getV2OpenGroupRoom(communityId);
  if (!room) throw new Error(`the community ${communityId} is not stored`);
  const sodium = await getSodiumRenderer();
  const realId = await findCachedBlindedMatchOrLookItUp(blindedId, room.serverPublicKey, sodium);
  if (realId) return realId;
  // Store the community with the contact, since messages to the contact can only be sent through it.
  await ConvoHub.use().get(blindedId)?.setOriginConversationID(communityId);
  return null;
}

/**
 * Returns a function that copies a person's account id. Returns null for groups, and for blinded ids, which
 * are useless outside their community.
 */
export function useShowCopyAccountIdCb(id: string): (() => void) | null {
  const isPrivate = useIsPrivate(id);
  if (!isPrivate || PubKey.isBlinded(id)) return null;
  return () => copyBodyToClipboard(id);
}
