import { tr } from '../../localization/locale_tools';
import { cachedZeltoline, zeltolineIdentityOf } from '../../network/lines/line_identity';
import { prettyZeltoline } from '../../network/lines/zeltoline';
import { listen } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import type { ConversationModel } from './conversation';
import { ConvoHub } from './registry';

/** The accounts whose Zeltoline (an 11-digit number) has been looked up, even if that has failed. */
const zeltolineLookups = new Set<string>();

/** Returns the text that is shown for a conversation without a name. */
export function getPlaceholderName(convo: ConversationModel): string {
  if (!convo.isPrivate()) return tr(convo.isOpenGroupV2() ? 'communityUnknown' : 'unknown');
  const name = getLineAsName(convo.id);
  if (name) return name;
  if (PubKey.is05Pubkey(convo.id) && !zeltolineLookups.has(convo.id)) {
    zeltolineLookups.add(convo.id);
    zeltolineIdentityOf(convo.id).catch(() => {});
  }
  return PubKey.shorten(convo.id);
}

/** Returns the account's Zeltoline as a text that replaces a name, or undefined if it is unknown. */
export function getLineAsName(accountId: string): string | undefined {
  const line = cachedZeltoline(accountId);
  return line && `Zeltoline ${prettyZeltoline(line)}`;
}

listen('lineChanged', accountId => {
  const convo = ConvoHub.use().get(accountId);
  if (convo && !convo.getNicknameOrRealUsername()) convo.triggerUIRefresh();
});
