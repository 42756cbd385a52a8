import {
  isBackspace,
  isCharacterKey,
  isDeleteKey,
  isEnterKey,
  isSpaceKey,
} from '../keyboard/key_predicates';
import { isEditableTarget } from '../keyboard/keys';
import { canHaveFocus } from '../keyboard/return_lost_focus';

/** After a change, people still press keys for this long that were meant for what was there before. */
export const REACTION_MS = 500;
/** What happens within this time after a key or a click is its result. */
const RESULT_MS = 300;
/** People who are typing pause for less than this. */
export const TYPING_PAUSE_MS = 1000;

/** What a key does: adds to a text, or presses a button, sends or deletes. Undefined for all other keys. */
type Use = 'text' | 'press' | undefined;

/**
 * Ignores keys that were meant for what was there before:
 *
 * | The user | Ignored keys | Only if |
 * |---|---|---|
 * | is typing | all that type or press | the text field has disappeared, or letters would get to another one |
 * | repeats the last key | Enter, Space, Delete | the focused element has just disappeared, or the first press has opened what has the focus now |
 * | presses another key | Enter, Space, Delete | the focused element has just disappeared, and no key or click has caused it |
 *
 * After a text was interrupted, keys are ignored until the user pauses, clicks, or presses a key such as Tab or a
 * shortcut.
 */
export function ignoreLateKeys(): void {
  /** The user's last key or click, unless it was ignored. */
  let last: Event | undefined;
  let lastUse: Use;
  /** The element that had the focus then. */
  let place: Element | null = null;
  /** When the user last pressed a key, even if it was ignored. */
  let pressedAt = -Infinity;
  let focused: Element | null = null;
  /** The element that had the focus before. */
  let left: Element | null = null;
  let movedAt = -Infinity;

  const note = (event: Event, use?: Use) => {
    last = event;
    lastUse = use;
    place = document.activeElement;
    movedAt = -Infinity;
  };
  const noteMove = ({ timeStamp }: FocusEvent) => {
    const { activeElement } = document;
    // The same element gets the focus again when the user returns to the window.
    if (activeElement === focused) return;
    if (focused !== document.body) left = focused;
    // If nothing has had the focus for a while, the new element doesn't replace another one.
    else if (timeStamp - movedAt > RESULT_MS) left = null;
    focused = activeElement;
    movedAt = timeStamp;
  };
  /** Returns true if Enter, Space or Delete would press what has just got the focus. */
  const isLatePress = ({ timeStamp, code }: KeyboardEvent) => {
    if (timeStamp - movedAt > REACTION_MS) return false;
    if (last instanceof KeyboardEvent && last.code === code) {
      const { activeElement } = document;
      // If the pressed button is still there, it has opened what has the focus now, such as a bar of reactions. But
      // Enter in a search field moves to the first result, and Enter there opens it.
      const hasOpened = !isGone(place) && !isEditableTarget(place);
      // The draft of a chat that has just been opened must not be sent.
      const isNew = hasOpened || isEditableTarget(activeElement);
      return isGone(left) || (isNew && activeElement !== place);
    }
    const isResult = last !== undefined && movedAt - last.timeStamp < RESULT_MS;
    return isGone(left) && !isResult;
  };
  /** Returns true if the next letter would not get to where the last one was typed. */
  const isInterrupted = () => {
    const { activeElement } = document;
    // Letters for a chat may come before its text field, which may also be replaced by another one.
    const isForChat = last?.defaultPrevented || isMessageField(place);
    if (isForChat && isMessageField(activeElement)) return false;
    return last?.defaultPrevented ? isEditableTarget(activeElement) : isGone(place);
  };

  const ignoreIfLate = (event: KeyboardEvent) => {
    if (/^(Shift|Control|Alt|AltGraph|Meta|CapsLock)$/.test(event.key)) return;
    const isTyping = lastUse === 'text' && event.timeStamp - pressedAt < TYPING_PAUSE_MS;
    pressedAt = event.timeStamp;
    const use = findUse(event, isTyping);
    const isLate = isTyping
      ? use !== undefined && isInterrupted()
      : use === 'press' && isLatePress(event);
    if (!isLate) return note(event, use);
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener('focusin', noteMove);
  window.addEventListener('focusout', noteMove);
  window.addEventListener('keydown', ignoreIfLate, { capture: true });
  window.addEventListener('pointerdown', event => note(event), { capture: true, passive: true });
  // Text may also come without keys, for example by dictation, and a key may have moved the focus to the field.
  window.addEventListener('input', () => {
    place = document.activeElement;
    movedAt = -Infinity;
  });
}

const isGone = (element: Element | null) => element !== null && !canHaveFocus(element);

function findUse(event: KeyboardEvent, isTyping: boolean): Use {
  const { key, ctrlKey, metaKey } = event;
  if (isEnterKey(event)) return 'press';
  if (ctrlKey || metaKey || /^(Tab|Escape|F\d+)$/.test(key)) return undefined;
  if (isEditableTarget(event.composedPath()[0])) return 'text';
  if (isSpaceKey(event) || isDeleteKey(event)) return isTyping ? 'text' : 'press';
  return isCharacterKey(event) || isBackspace(event) ? 'text' : undefined;
}

/** The text field of a chat is the only one that contains rich text. */
const isMessageField = (element: Element | null) =>
  element instanceof HTMLElement && element.isContentEditable;
