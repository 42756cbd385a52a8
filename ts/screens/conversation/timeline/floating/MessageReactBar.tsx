/*
 * Draws the row of recent reactions and the plus button. It keeps no state: the emoji are read
 * from storage while rendering, and clicks go to the parent through the two callbacks. The refs
 * let the parent focus the first emoji and find the position of the plus button.
 */
import type { Ref } from 'react';
import { getRecentReactions } from '../../../../data/storage';
import { tr } from '../../../../localization/locale_tools';
import { SpaceButton } from '../../../../ui/buttons/SpaceButton';
import { nativeEmojiData } from '../../../../ui/emoji/emoji_data';
import { burstFrom } from '../../../../ui/feelings/motion/emoji_burst';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import styles from './floating.module.css';

interface MessageReactBarProps {
  /**
   * Attached to the first emoji alone, where the focus trap around the bar puts the focus. It
   * stays empty if there are no recent reactions.
   */
  firstEmojiRef: Ref<HTMLDivElement>;
  emojiPanelTriggerRef: Ref<HTMLButtonElement>;
  onEmojiClick: (emoji: string) => void;
  onPlusButtonClick: () => void;
}

/** The first emoji appears after this time, and each further one `NEXT_DELAY_MS` later. */
const FIRST_DELAY_MS = 60;
/**
 * The delay grows with the index, so the third emoji (index 2) starts after 60 + 2 * 45 = 150 ms.
 */
const NEXT_DELAY_MS = 45;

/** The emoji that the user chose last for reactions, and a button for all others. */
export function MessageReactBar({
  firstEmojiRef,
  emojiPanelTriggerRef,
  onEmojiClick,
  onPlusButtonClick,
}: MessageReactBarProps) {
  return (
    <div className={styles.bar}>
      {getRecentReactions().map((emoji, index) => (
        <SpaceButton
          key={emoji}
          ref={index === 0 ? firstEmojiRef : undefined}
          className={`zl-react-emoji ${styles.emoji}`}
          style={{ animationDelay: `${FIRST_DELAY_MS + index * NEXT_DELAY_MS}ms` }}
          aria-label={nativeEmojiData?.ariaLabels[emoji]}
          onPress={event => {
            // The burst starts from the pressed button, so it has to come before `onEmojiClick`,
            // which leads to the closing of the bar and the removal of this button.
            burstFrom(event.currentTarget, emoji);
            onEmojiClick(emoji);
          }}
        >
          {emoji}
        </SpaceButton>
      ))}
      <VessaLucideIconButton
        ref={emojiPanelTriggerRef}
        unicode={LUCIDE_ICONS_UNICODE.PLUS}
        iconSize="large"
        iconColor="var(--text-primary-color)"
        backgroundColor="var(--emoji-reaction-bar-icon-background-color)"
        ariaLabel={tr('toggleEmojiPicker')}
        onClick={onPlusButtonClick}
      />
    </div>
  );
}
