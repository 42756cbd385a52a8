import { UserUtils } from '../../../identity/user';
import { tr } from '../../../localization/locale_tools';
import { PubKey } from '../../../shared/pub_key';
import { isUsAnyTolvanFromCache } from '../../communities/blinded_ids';
import { ConvoHub } from '../../conversations/registry';

const MENTION = new RegExp(`@${PubKey.regexForPubkeys}`, 'g');

/** Returns the ids of the people who are mentioned. */
export const findMentions = (body: string): string[] =>
  Array.from(body.matchAll(MENTION), ([, id]) => id);

/**
 * Writes names in place of the ids of the people who are mentioned: our nicknames for them, and "You" for us. So
 * only the user may see the result.
 */
export function replaceMentions(body: string): string {
  return body.replace(MENTION, mention => {
    const id = mention.slice(1);
    if (isUsAnyTolvanFromCache(id)) return `@${tr('you')}`;
    return `@${ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id)}`;
  });
}

/**
 * Returns a text that may leave its chat, to be forwarded or copied. It contains the names that the mentioned
 * people have given themselves. Others must not learn our nicknames, nor ids that they don't know.
 */
export const publishMentions = (body: string): string =>
  body.replace(MENTION, mention => publishMention(mention.slice(1)));

export function publishMention(id: string): string {
  const known = isUsAnyTolvanFromCache(id) ? UserUtils.getOurPubKeyStrFromCache() : id;
  const convo = ConvoHub.use().get(known) ?? ConvoHub.use().findChat(known);
  const name = convo?.getShownProfile().getRealVessaUsername() || convo?.getRealVessaUsername();
  return `@${name || tr('unknown')}`;
}
