import { tr } from '../../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../communities/blinded_ids';
import { ConvoHub } from '../../conversations/registry';

/** Somebody who has reacted to a message, as the list of them shows it. */
export function findAndFormatContact(pubkey: string) {
  const conversation = ConvoHub.use().get(pubkey);
  const profile = conversation?.getShownProfile();
  const isMe = isUsAnyTolvanFromCache(pubkey);
  return {
    pubkey,
    avatarPath: profile?.getAvatarInProfilePath(),
    name: profile?.getRealVessaUsername(),
    profileName: isMe ? tr('you') : conversation?.getNicknameOrRealUsername(),
    isMe,
  };
}
