import { expect, test } from 'vitest';
import { isShortcutPressed } from './is_shortcut_pressed';
import { KbdShortcut } from './shortcuts';

/**
 * The keyboard layout, then `key`, `keyCode` and `shiftKey` of the event that the browser sends for a key
 * together with Ctrl, then the shortcuts that this triggers.
 */
test.each([
  ['American', 'w', 87, false, ['closeOpenConversation']],
  ['American', 'N', 78, true, ['openNoteToSelf']],
  ['American', '1', 49, false, ['conversationNavigation1']],
  ['American', '!', 49, true, []],
  ['American', '+', 187, true, ['zoomIn']],
  ['American', '?', 191, true, []],
  ['Arabic', 'ص', 87, false, ['closeOpenConversation']],
  ['Arabic', 'ظ', 191, false, ['keyboardShortcutModal']],
  ['Arabic', 'و', 188, false, ['userSettingsModal']],
  ['French', '&', 49, false, ['conversationNavigation1']],
  ['French', '-', 54, false, ['conversationNavigation6']],
  ['French', '6', 54, true, ['conversationNavigation6']],
  ['French', '/', 191, true, ['keyboardShortcutModal']],
  ['French', '.', 190, true, ['conversationSettingsModal']],
  ['German', '/', 55, true, ['keyboardShortcutModal']],
])(
  'recognises the shortcut on a keyboard: %s, Ctrl and "%s"',
  (_, key, keyCode, shiftKey, names) => {
    const event = { key, keyCode, shiftKey, ctrlKey: true, altKey: false, metaKey: false };
    const pressed = Object.entries(KbdShortcut).filter(([, shortcut]) =>
      isShortcutPressed(event, shortcut),
    );
    expect(pressed.map(([name]) => name)).toEqual(names);
  },
);
