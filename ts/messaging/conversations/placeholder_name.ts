import { tr } from '../../localization/locale_tools';
import { cachedZeltoline, zeltolineIdentityOf } from '../../network/lines/line_identity';
import { prettyZeltoline } from '../../network/lines/zeltoline';
import { PubKey } from '../../shared/pub_key';
import type { ConversationModel } from './conversation';

/** Whose line has been asked for, whatever the answer was. */
const zeltolineLookups = new Set<string>();

/** For a conversation that nobody has given a name. */
export function getPlaceholderName(convo: ConversationModel): string {
  if (!convo.isPrivate()) return tr(convo.isOpenGroupV2() ? 'communityUnknown' : 'unknown');
  const line = cachedZeltoline(convo.id);
  if (line) return `Zeltoline ${prettyZeltoline(line)}`;
  if (PubKey.is05Pubkey(convo.id) && !zeltolineLookups.has(convo.id)) {
    zeltolineLookups.add(convo.id);
    zeltolineIdentityOf(convo.id).then(
      identity => identity && convo.triggerUIRefresh(),
      () => {},
    );
  }
  return PubKey.shorten(convo.id);
}
