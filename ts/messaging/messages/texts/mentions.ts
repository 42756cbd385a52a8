import { tr } from '../../../localization/locale_tools';
import { PubKey } from '../../../shared/pub_key';
import { isUsAnyTolvanFromCache } from '../../communities/blinded_ids';
import { ConvoHub } from '../../conversations/registry';

/** Writes names in place of the ids of the people who are mentioned. */
export function replaceMentions(body: string): string {
  return body.replace(new RegExp(`@${PubKey.regexForPubkeys}`, 'g'), mention => {
    const id = mention.slice(1);
    if (isUsAnyTolvanFromCache(id)) return `@${tr('you')}`;
    return `@${ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id)}`;
  });
}
