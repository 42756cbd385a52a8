import { tr } from '../../../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../../../messaging/communities/blinded_ids';
import { ConvoHub } from '../../../../messaging/conversations/registry';

/** As it stands in the text field: one piece with the id, and a space to write on. */
export function createUserMention(id: string): DocumentFragment {
  const isUs = isUsAnyTolvanFromCache(id);
  const name = isUs ? tr('you') : ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id);
  const mention = document.createElement('span');
  mention.dataset.userId = id;
  mention.dataset.isUs = String(isUs);
  mention.contentEditable = 'false';
  mention.textContent = `@${name}`;
  const fragment = document.createDocumentFragment();
  fragment.append(mention, ' ');
  return fragment;
}
