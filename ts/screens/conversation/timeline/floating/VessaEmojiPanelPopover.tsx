import { VessaEmojiPanel } from '../../../../ui/emoji/VessaEmojiPanel';
import type { TriggerPosition } from '../../../../ui/popover/trigger_position';
import { VessaPopoverContent } from '../../../../ui/popover/VessaPopoverContent';

/** The assumed size until the panel has been measured. */
const EMOJI_PANEL_WIDTH_PX = 354;
const EMOJI_PANEL_HEIGHT_PX = 435;

interface VessaEmojiPanelPopoverProps {
  triggerPosition: TriggerPosition;
  onEmojiClick: (emoji: string) => void;
  onClose: () => void;
}

/** The panel with all emoji, below the button that opened it. */
export function VessaEmojiPanelPopover({
  triggerPosition,
  onEmojiClick,
  onClose,
}: VessaEmojiPanelPopoverProps) {
  return (
    <VessaPopoverContent
      open
      triggerPosition={triggerPosition}
      verticalPosition="bottom"
      horizontalPosition="center"
      fallbackContentWidth={EMOJI_PANEL_WIDTH_PX}
      fallbackContentHeight={EMOJI_PANEL_HEIGHT_PX}
    >
      <VessaEmojiPanel onEmojiClicked={onEmojiClick} onClose={onClose} />
    </VessaPopoverContent>
  );
}
