import { tr } from '../../../localization/locale_tools';
import { PubKey } from '../../../shared/pub_key';
import { isUsAnyTolvanFromCache } from '../../communities/blinded_ids';
import { ConvoHub } from '../../conversations/registry';

const MENTION = new RegExp(`@${PubKey.regexForPubkeys}`, 'g');

/** Returns the ids of the people who are mentioned. */
export const findMentions = (body: string): string[] =>
  Array.from(body.matchAll(MENTION), ([, id]) => id);

/** Writes names in place of the ids of the people who are mentioned. */
export function replaceMentions(body: string): string {
  return body.replace(MENTION, mention => {
    const id = mention.slice(1);
    if (isUsAnyTolvanFromCache(id)) return `@${tr('you')}`;
    return `@${ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id)}`;
  });
}
