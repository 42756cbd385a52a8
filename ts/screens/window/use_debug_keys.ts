/**
 * Keyboard shortcuts for developers. They only work in the instance "devprod", which uses the real network.
 */
import debounce from 'lodash/debounce.js';
import { useEffect } from 'react';
import { shallowEqual } from 'react-redux';
import { useAppSelector } from '../../store/hooks';
import { getTheme } from '../../ui/themes/current_theme';
import { switchThemeTo } from '../../ui/themes/switch_theme';
import { getOppositeTheme, themesArray } from '../../ui/themes/theme_ids';
import { isDebugMode, isDevProd } from '../../util/env_vars';
import { getFeatureFlag, setFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { useWindowKeyDown } from '../common/keyboard/use_window_key_down';

/**
 * The theme switches this many milliseconds after the last key press. A key that is held down repeats faster
 * than that, so it switches the theme only once.
 */
const HELD_MS = 100;

const handleThemeSwitch = debounce(() => {
  const next = themesArray[(themesArray.indexOf(getTheme()) + 1) % themesArray.length];
  const theme = isDebugMode() ? next : getOppositeTheme(getTheme());
  void switchThemeTo({ theme, usePrimaryColor: true });
}, HELD_MS);

export function useDebugKeys(): void {
  useDebugKey('t', handleThemeSwitch);
  useDebugKey('l', () => {
    const flag = 'replaceLocalizedStringsWithKeys';
    setFeatureFlag(flag, !getFeatureFlag(flag));
  });
  useDebugFocusScope();
}

/** Calls `callback` when `key` is pressed together with Ctrl or Cmd. */
export function useDebugKey(key: string, callback: () => void): void {
  useWindowKeyDown(event => {
    if (isDevProd() && event.key === key && (event.ctrlKey || event.metaKey)) callback();
  });
}

/** Logs each change of the focus, the open dialog and the right panel, if `debugFocusScope` is set. */
function useDebugFocusScope(): void {
  const scope = useAppSelector(
    ({ conversations, modals }) => ({
      isComposing: conversations.isCompositionTextAreaFocused,
      focusedMessageId: conversations.focusedMessageId,
      showRightPanel: conversations.showRightPanel,
      topModal: modals.modalStack.at(-1),
    }),
    shallowEqual,
  );
  useEffect(() => {
    if (getFeatureFlag('debugFocusScope')) {
      log.debug('[debugFocusScope] focus scope changed to', scope);
    }
  }, [scope]);
}
