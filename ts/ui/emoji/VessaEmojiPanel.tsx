import { Picker } from 'emoji-mart';
import { type CSSProperties, type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { hexColorToRGB } from '../colours';
import { isEscapeKey } from '../keyboard/key_predicates';
import { useTheme } from '../themes/current_theme';
import { checkDarkTheme } from '../themes/theme_ids';
import { getThemeValue } from '../themes/variables';
import { VessaFocusTrap } from '../VessaFocusTrap';
import { i18nEmojiData } from './emoji_data';
import styles from './emoji_panel.module.css';
import { loadEmojiData } from './load_emoji_data';

interface VessaEmojiPanelProps {
  /** Gets the emoji itself. */
  onEmojiClicked: (native: string) => void;
  /** Asked for by Escape and by a press outside. */
  onClose: () => void;
  /** A press on the button that opens and closes the panel is no press outside. */
  button?: RefObject<HTMLElement | null>;
}

/** Offers all emoji. */
export function VessaEmojiPanel({ onEmojiClicked, onClose, button }: VessaEmojiPanelProps) {
  return (
    <VessaFocusTrap
      focusTrapId="VessaEmojiPanel"
      allowNoTabbableNodes
      // the picker's search takes it; the trap would not see it there, and take it away again
      initialFocus={false}
      escapeDeactivates
      clickOutsideDeactivates={({ target }) => !button?.current?.contains(target as Node)}
      onDeactivate={onClose}
    >
      <EmojiPicker key={useTheme()} onEmojiClicked={onEmojiClicked} onClose={onClose} />
    </VessaFocusTrap>
  );
}

/** The picker takes its colours when it is made. */
function EmojiPicker({ onEmojiClicked, onClose }: Omit<VessaEmojiPanelProps, 'button'>) {
  const place = useRef<HTMLDivElement>(null);
  const theme = useTheme();
  const choose = useEffectEvent(onEmojiClicked);
  useEffect(() => {
    let isGone = false;
    void loadEmojiData().then(() => {
      if (isGone) return;
      const picker = new Picker({
        theme: checkDarkTheme(theme) ? 'dark' : 'light',
        i18n: i18nEmojiData,
        previewPosition: 'bottom',
        skinTonePosition: 'preview',
        autoFocus: true,
        onEmojiSelect: ({ native }: { native: string }) => choose(native),
      });
      place.current?.replaceChildren(picker as unknown as Node);
    });
    return () => {
      isGone = true;
    };
  }, [theme]);
  const background = readColour('--background-primary-color');
  const text = readColour('--text-primary-color');
  const colours = {
    '--rgb-background': background,
    '--rgb-input': background,
    '--rgb-color': text,
    '--rgb-accent': checkDarkTheme(theme) ? readColour('--primary-color') : text,
  } as CSSProperties;
  return (
    <div
      ref={place}
      className={styles.picker}
      style={colours}
      onKeyDownCapture={event => {
        // in its search the picker takes the key for itself
        if (!isEscapeKey(event)) return;
        event.stopPropagation();
        onClose();
      }}
    />
  );
}

const readColour = (name: string) => hexColorToRGB(getThemeValue(name).trim());
