/*
 * Passes messages from a page on to the window they arrive with, and keeps no state of its own.
 */
import type { Contract } from '../channel/contract';
import type { MainHandlers } from '../channel/handlers';
import type { OwnContract } from '../channel/own_contract';
import { findMisspellings } from './spell_checker';
import type { AppWindow } from './window';

/** Handles what pages ask or report about their own windows, such as a new zoom or size. */
export function serveWindows<C extends Contract>(
  handlers: MainHandlers<OwnContract, AppWindow<C>>,
): void {
  handlers.listen('runtime:focused', (window, isFocused) => window.setFocused(isFocused));
  // The handler takes no size from the page: the window reads its bounds, and grows instead of
  // emitting `resized` if below its minimum.
  handlers.listen('runtime:resized', window => window.takeNewSize());
  handlers.handle('runtime:set-zoom', (window, factor) => window.zoom.set(factor));
  // Unlike `set`, this also emits `chosen`; from 1.2, a step of -1 gives 1.1.
  handlers.handle('runtime:step-zoom', (window, steps) => window.zoom.step(steps));
  handlers.listen('runtime:menu-command', (window, command) => window.runMenuCommand(command));
  handlers.listen('runtime:context-menu', (window, context) => window.takeContextMenu(context));
  // Reads the languages on each request, so a changed list applies to the next one.
  handlers.handle('runtime:find-misspellings', (window, words) =>
    findMisspellings(words, window.spellCheckerLanguages),
  );
}
