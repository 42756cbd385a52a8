/**
 * Keyboard shortcuts of the message list. Those that scroll work wherever the focus is. The others need a
 * message that has the focus.
 */
import type { RefObject } from 'react';
import { useAppSelector } from '../../../store/hooks';
import { isEditableTarget } from '../../../ui/keyboard/keys';
import { KbdShortcut } from '../../../ui/keyboard/shortcuts';
import {
  useMessageCopyText,
  useMessageReply,
  useMessageSaveAttachment,
} from '../../actions/messages';
import { useIsMainScreenFree } from '../../common/keyboard/focus_scope';
import { useKeyboardShortcut } from '../../common/keyboard/use_keyboard_shortcut';
import { useWindowKeyDown } from '../../common/keyboard/use_window_key_down';
import { readAttachmentIndex } from './menu/show_message_context_menu';

/** How far Page Up and Page Down scroll, in heights of the view. */
const PAGE = 2 / 3;
const SCROLLING_MS = 200;

export function useTimelineKeys(container: RefObject<HTMLElement | null>): void {
  const isFree = useIsMainScreenFree();
  useWindowKeyDown(({ key, target }) => {
    const view = container.current;
    if (!isFree || !view) return;
    const page = PAGE * view.clientHeight;
    if (key === 'PageUp' && !isInText(target)) scrollSmoothly(view, -page);
    if (key === 'PageDown' && !isInText(target)) scrollSmoothly(view, page);
    if (key === 'Home' && !isEditableTarget(target)) view.scrollTo({ top: 0 });
    if (key === 'End' && !isEditableTarget(target)) view.scrollTo({ top: view.scrollHeight });
  });

  const focusedMessageId =
    useAppSelector(state => state.conversations.focusedMessageId) ?? undefined;
  const reply = useMessageReply(focusedMessageId);
  const copy = useMessageCopyText(focusedMessageId);
  const save = useMessageSaveAttachment(focusedMessageId);
  useKeyboardShortcut({ shortcut: KbdShortcut.messageToggleReply, handler: reply, scopeId: 'all' });
  useKeyboardShortcut({ shortcut: KbdShortcut.messageCopyText, handler: copy, scopeId: 'all' });
  useKeyboardShortcut({
    shortcut: KbdShortcut.messageSaveAttachment,
    // Saves the focused picture of an album, or else the first file.
    handler: save && (({ target }) => save(readAttachmentIndex(target as Element) ?? 0)),
    scopeId: 'all',
  });
}

/** Returns true for a text field with text in it. There, the keys don't scroll the messages. */
function isInText(target: EventTarget | null): boolean {
  return isEditableTarget(target) && Boolean((target as HTMLElement).textContent?.trim());
}

/**
 * Scrolls in small steps. The browser's own smooth scrolling would end in the wrong place if messages are
 * added or removed above in the meantime.
 */
function scrollSmoothly(view: HTMLElement, distance: number): void {
  const start = performance.now();
  let done = 0;
  const step = () => {
    const part = Math.min((performance.now() - start) / SCROLLING_MS, 1);
    const soFar = Math.round(distance * (1 - (1 - part) ** 3));
    view.scrollTop += soFar - done;
    done = soFar;
    if (part < 1) requestAnimationFrame(step);
  };
  requestAnimationFrame(step);
}
