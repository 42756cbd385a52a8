import { SettingsKey } from '../../../../data/settings_key';
import { Storage } from '../../../../data/storage';
import { isEnterKey } from '../../../../ui/keyboard/key_predicates';

/** Enter, or Shift+Enter for those who want new lines from Enter. */
export function isSendKey(event: KeyboardEvent): boolean {
  const needsShift = Storage.getBoolOr(SettingsKey.hasShiftSendEnabled, false);
  return isEnterKey(event) && !event.isComposing && event.shiftKey === needsShift;
}
