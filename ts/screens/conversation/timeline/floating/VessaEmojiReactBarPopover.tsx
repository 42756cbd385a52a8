/*
 * Places `MessageReactBar` in a popover and connects it to the reaction of one message. A chosen
 * emoji is sent through the hook, and then the parent is told to close the bar. The parent owns
 * the open state: this popover is open as long as it is rendered.
 */
import type { Ref } from 'react';
import type { ReactionBarTriggerPosition } from '../../../../store/conversations/state';
import { VessaPopoverContent } from '../../../../ui/popover/VessaPopoverContent';
import { THEME_GLOBALS } from '../../../../ui/themes/tables/theme_globals';
import { log } from '../../../../util/logger';
import { useMessageReact } from '../../../actions/messages';
import { MessageReactBar } from './MessageReactBar';

interface VessaEmojiReactBarPopoverProps {
  messageId: string;
  triggerPosition: ReactionBarTriggerPosition;
  /**
   * Both refs are only handed through to the bar; the parent reads them.
   */
  reactBarFirstEmojiRef: Ref<HTMLDivElement>;
  emojiPanelTriggerRef: Ref<HTMLButtonElement>;
  onPlusButtonClick: () => void;
  onAfterEmojiClick: () => void;
}

/** The reaction bar above the message or its menu, or below if it would cover the chat's header. */
export function VessaEmojiReactBarPopover({
  messageId,
  triggerPosition,
  reactBarFirstEmojiRef,
  emojiPanelTriggerRef,
  onPlusButtonClick,
  onAfterEmojiClick,
}: VessaEmojiReactBarPopoverProps) {
  // Can be undefined when the message can't take a reaction, so the click handler has to check it.
  const react = useMessageReact(messageId);
  return (
    <VessaPopoverContent
      open
      triggerPosition={triggerPosition}
      className="zl-glass-popover"
      verticalPosition="top"
      horizontalPosition="right"
      contentMargin={12}
      containerMarginTop={THEME_GLOBALS['--main-view-header-height-number']}
      fallbackContentWidth={295}
      fallbackContentHeight={48}
    >
      <MessageReactBar
        firstEmojiRef={reactBarFirstEmojiRef}
        emojiPanelTriggerRef={emojiPanelTriggerRef}
        onPlusButtonClick={onPlusButtonClick}
        onEmojiClick={emoji => {
          // The reaction is not awaited, so the bar closes without waiting for its result.
          if (react) void react(emoji);
          else log.warn(`reacting to message ${messageId} is not possible`);
          // Runs even if no reaction was possible, so the bar doesn't stay open after a click.
          onAfterEmojiClick();
        }}
      />
    </VessaPopoverContent>
  );
}
