import { Picker } from 'emoji-mart';
import { type CSSProperties, type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { hexColorToRGB } from '../colours';
import { isShortcutPressed } from '../keyboard/is_shortcut_pressed';
import { isEscapeKey } from '../keyboard/key_predicates';
import { KbdShortcut } from '../keyboard/shortcuts';
import { useTheme } from '../themes/current_theme';
import { checkDarkTheme } from '../themes/theme_ids';
import { getThemeValue } from '../themes/variables';
import { VessaFocusTrap } from '../VessaFocusTrap';
import { i18nEmojiData } from './emoji_data';
import styles from './emoji_panel.module.css';
import { loadEmojiData } from './load_emoji_data';

/** The height of a small window, in pixels. */
const SMALL_WINDOW = 450;

interface VessaEmojiPanelProps {
  /** Called with the emoji as text. */
  onEmojiClicked: (native: string) => void;
  /** Called for Escape and a click outside. */
  onClose: () => void;
  /**
   * The button that opens and closes the panel. A click on it is not treated as a click outside the panel.
   */
  button?: RefObject<HTMLElement | null>;
}

export function VessaEmojiPanel({ onEmojiClicked, onClose, button }: VessaEmojiPanelProps) {
  return (
    <VessaFocusTrap
      focusTrapId="VessaEmojiPanel"
      allowNoTabbableNodes
      // The picker focuses its search field when it has loaded.
      initialFocus={false}
      // The picker's controls are in a shadow root.
      tabbableOptions={{ getShadowRoot: true }}
      escapeDeactivates
      clickOutsideDeactivates={({ target }) => !button?.current?.contains(target as Node)}
      onDeactivate={onClose}
    >
      <EmojiPicker key={useTheme()} onEmojiClicked={onEmojiClicked} onClose={onClose} />
    </VessaFocusTrap>
  );
}

/** Creates the picker again when the theme changes, because it reads the colours only once. */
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
        // In a zoomed window, the preview would leave room for only one row of emoji.
        previewPosition: window.innerHeight < SMALL_WINDOW ? 'none' : 'bottom',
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
        // Handle these keys before the picker's search field does, which would keep them to itself.
        const isShortcut = isShortcutPressed(event, KbdShortcut.conversationToggleEmojiPicker);
        if (!isShortcut && !isEscapeKey(event)) return;
        event.stopPropagation();
        onClose();
      }}
    />
  );
}

const readColour = (name: string) => hexColorToRGB(getThemeValue(name).trim());
