import { SettingsKey } from '../../../../data/settings_key';
import { Storage } from '../../../../data/storage';
import { isEnterKey } from '../../../../ui/keyboard/key_predicates';

/** Returns true for Enter, or for Shift+Enter if the user has chosen that Enter adds a new line. */
export function isSendKey(event: KeyboardEvent): boolean {
  const needsShift = Storage.getBoolOr(SettingsKey.hasShiftSendEnabled, false);
  return isEnterKey(event) && !event.isComposing && event.shiftKey === needsShift;
}
