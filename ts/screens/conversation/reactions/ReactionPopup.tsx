/*
 * Builds the sentence in the tooltip of a reaction chip, such as who reacted and how many others
 * did. Our own id is taken out of the senders first, the rest are turned into display names, and
 * describe then picks the wording from the names, the total and whether we are among them. The
 * count is used for the totals because the senders may be an incomplete list.
 */
import { tr } from '../../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../../messaging/communities/blinded_ids';
import { shortenDisplayName } from '../../../messaging/profiles/shorten_display_name';
import { PubKey } from '../../../shared/pub_key';
import { useConversationsNicknameRealNameOrShortenPubkey } from '../../../store/conversations/hooks';
import { useSelectedIsPublic } from '../../../store/conversations/selected';
import { nativeEmojiData } from '../../../ui/emoji/emoji_data';
import { Localizer } from '../../../ui/text/Localizer';
import styles from './reactions.module.css';

interface ReactionPopupProps {
  emoji: string;
  count: number;
  /** The ids of the known senders. They can be fewer than `count`. */
  senders: string[];
  onClick: () => void;
}

/** The tooltip that names the people who chose an emoji. */
export function ReactionPopup({ emoji, count, senders, onClick }: ReactionPopupProps) {
  const isInCommunity = useSelectedIsPublic();
  const others = senders.filter(id => !isUsAnyTolvanFromCache(id));
  // The index links each name to its id, so the names must come in the same order as the ids in
  // others.
  const names = useConversationsNicknameRealNameOrShortenPubkey(others).map((name, index) => {
    const shortId = PubKey.shorten(others[index]);
    // Somebody without a known name already appears as the shortened id. Returning early keeps
    // that id from being written twice in a community.
    if (name === shortId) return name;
    return isInCommunity ? `${shortenDisplayName(name)} ${shortId}` : shortenDisplayName(name);
  });
  // Removing our ids made the list shorter exactly when we were among the senders, so comparing
  // the lengths answers whether we reacted.
  const text = describe(names, count, others.length < senders.length);
  const id = nativeEmojiData?.ids[emoji];
  return (
    <button type="button" className={styles.popup} onClick={onClick}>
      <span>
        <Localizer {...text} emoji_name={id ? `:${id}:` : emoji} />
      </span>
      <span className={styles.popupEmoji}>{emoji}</span>
    </button>
  );
}

function describe(names: string[], count: number, isOursToo: boolean) {
  // The defaults cover senders that are not known. With a count of 2 and one known name, the
  // second person is shown as unknown.
  const [name = tr('unknown'), other_name = tr('unknown')] = names;
  // One person is named in the sentence, either us or the first sender, and the rest are counted.
  // With a count of 5, the text mentions 4 others.
  const others = { count: String(count - 1) };
  if (isOursToo) {
    if (count === 1) return { token: 'emojiReactsHoverYouNameDesktop' } as const;
    if (count === 2) return { token: 'emojiReactsHoverYouNameTwoDesktop', name } as const;
    return { token: 'emojiReactsHoverYouNameMultipleDesktop', ...others } as const;
  }
  if (count === 1) return { token: 'emojiReactsHoverNameDesktop', name } as const;
  if (count === 2) return { token: 'emojiReactsHoverNameTwoDesktop', name, other_name } as const;
  return { token: 'emojiReactsHoverTwoNameMultipleDesktop', name, ...others } as const;
}
