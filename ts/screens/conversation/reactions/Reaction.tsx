/*
 * Draws one emoji chip and decides how it looks and what a press does. The handlers come from the
 * parent, so the same chip can send a reaction under a message or pick an emoji in the dialog of
 * senders. In groups and communities the chip is wrapped in a tooltip with the names of the
 * senders, except inside that dialog.
 */
import { isUsAnyTolvanFromCache } from '../../../messaging/communities/blinded_ids';
import type { ReactionEntry } from '../../../shared/message_records';
import {
  useSelectedIsGroupOrCommunity,
  useSelectedIsLegacyGroup,
} from '../../../store/conversations/selected';
import { SpaceButton } from '../../../ui/buttons/SpaceButton';
import { nativeEmojiData } from '../../../ui/emoji/emoji_data';
import { burstFrom } from '../../../ui/feelings/motion/emoji_burst';
import { VessaTooltip } from '../../../ui/popover/VessaTooltip';
import { THEME_GLOBALS } from '../../../ui/themes/tables/theme_globals';
import { abbreviateNumber } from '../../../util/numbers';
import { ReactionPopup } from './ReactionPopup';
import styles from './reactions.module.css';

export interface ReactionHandlers {
  onEmojiClick?: (emoji: string) => void;
  onPopupClick?: (emoji: string) => void;
  /**
   * Returns true if the chip is shown as selected. By default, the emoji that we have chosen are selected.
   */
  onSelected?: (emoji: string) => boolean;
}

interface ReactionProps extends ReactionHandlers {
  emoji: string;
  details: ReactionEntry;
  inModal: boolean;
}

/** One emoji and how many people chose it. A click adds or removes our own reaction. */
export function Reaction({
  emoji,
  details: { count, senders },
  inModal,
  onEmojiClick,
  onPopupClick,
  onSelected,
}: ReactionProps) {
  const inGroup = useSelectedIsGroupOrCommunity();
  const isLegacyGroup = useSelectedIsLegacyGroup();
  // A given onSelected replaces the default test completely. Without it, the chip is selected if
  // one of the senders is us, under our account id or a blinded one.
  const isSelected = onSelected ? onSelected(emoji) : senders.some(isUsAnyTolvanFromCache);
  // In a private chat a single reaction shows the bare emoji, and 2 show the number. In a group
  // even a count of 1 is written out.
  const showsCount = count > 1 || inGroup;
  const choose = isLegacyGroup ? undefined : onEmojiClick;
  const chip = (
    <SpaceButton
      className={styles.chip}
      aria-label={nativeEmojiData?.ariaLabels[emoji]}
      aria-pressed={isSelected}
      aria-disabled={!choose}
      data-counted={showsCount}
      onPress={({ currentTarget }) => {
        // The attribute aria-disabled merely describes the state and does not stop presses, so the
        // handler has to check for itself.
        if (!choose) return;
        // Here isSelected still has its value from before the press, so the burst plays when a
        // chip becomes selected and not when it is released.
        if (!isSelected) burstFrom(currentTarget, emoji);
        choose(emoji);
      }}
    >
      {emoji}
      {showsCount && `\u00a0\u00a0${abbreviateNumber(count)}`}
    </SpaceButton>
  );
  if (!inGroup || inModal) return chip;
  return (
    <VessaTooltip
      horizontalPosition="right"
      containerMarginTop={THEME_GLOBALS['--main-view-header-height-number']}
      maxContentWidth={270}
      debounceTimeout={50}
      content={
        <ReactionPopup
          emoji={emoji}
          count={count}
          senders={senders}
          onClick={() => !isLegacyGroup && onPopupClick?.(emoji)}
        />
      }
    >
      {chip}
    </VessaTooltip>
  );
}
