/** People press what they saw this long ago. */
const REACTION_MS = 300;
/** The second half of a double click comes within this time, and was meant for the same control as the first. */
const DOUBLE_CLICK_MS = 500;
/** A hand that only rests on the mouse, or trembles, moves the pointer by less than this at once. */
const MOVE_PX = 10;
/** If the pointer moves by less than this, no hand has moved it, but a program. */
const LEAST_MOVE_PX = 0.5;

const CLICKS = ['mousedown', 'mouseup', 'click', 'auxclick', 'dblclick', 'contextmenu'] as const;
const CONTROLS = 'button, a, label, [tabindex], [role=dialog]';

/** The last area whose content has moved by itself. */
let moved: { area: Element; at: number } | undefined;

/**
 * Call it if the content of an area has moved without the user. Clicks there are ignored for a moment, even if the
 * pointer was moving: the user may have aimed at what was there before.
 */
export function noteMovedContent(area: Element): void {
  moved = { area, at: performance.now() };
}

/**
 * Ignores a click on a control that has just appeared or moved under the resting pointer, because the user meant
 * what was there before. Also ignores the second half of a double click if the first half has changed what is
 * under the pointer.
 */
export function ignoreLateClicks(): void {
  /** The control under the pointer, and when it got there. */
  let control: Element | null = null;
  let cameAt = -Infinity;
  /** The control that was there before, unless the user has moved the pointer away from it. */
  let replaced: Element | null = null;
  /** True if the user has moved the pointer to the control, or on it. */
  let isChosen = false;
  /** The last control whose press was not ignored. */
  let pressed: Element | null = null;
  /** The pointer's last position. */
  let x = 0;
  let y = 0;
  /** True if the pointer has got to where it is in one step. A hand slows down first, but programs don't. */
  let isByProgram = false;
  let scrolledAt = -Infinity;
  let isLate = false;

  /** Returns how far the pointer has moved since the last `pointermove`. */
  const measureMove = ({ clientX, clientY }: PointerEvent) => Math.hypot(clientX - x, clientY - y);
  const noteControl = (event: PointerEvent) => {
    // The event's own time may be that of the last real event.
    const now = performance.now();
    const found = findControl(event.target as Element);
    if (found === control) return;
    const distance = measureMove(event);
    // After a small movement, the last control is still in its place, unless the page has changed.
    const hasLeft =
      distance > MOVE_PX ||
      (distance > 0 && findControl(document.elementFromPoint(x, y)) === control);
    const isMoved = hasLeft || now - scrolledAt < REACTION_MS;
    replaced = isMoved ? null : control;
    control = found;
    cameAt = now;
    isChosen = isMoved;
  };
  const noteMove = (event: PointerEvent) => {
    const distance = measureMove(event);
    x = event.clientX;
    y = event.clientY;
    // Programs that click for the user move the pointer to the control even if it is already there.
    isByProgram = distance < LEAST_MOVE_PX || distance > MOVE_PX;
    if (isByProgram) isChosen = true;
  };
  const noteScrolling = () => {
    scrolledAt = performance.now();
  };
  const options = { capture: true, passive: true };
  // The browser also sends `pointerover` when the page changes under a resting pointer. That may come too late, so
  // check again when the user presses.
  window.addEventListener('pointerover', noteControl, options);
  window.addEventListener('pointerdown', noteControl, options);
  window.addEventListener('pointermove', noteMove, options);
  window.addEventListener('wheel', noteScrolling, options);

  const ignoreIfLate = (event: MouseEvent) => {
    const { type, timeStamp, detail, button } = event;
    if (type === 'mousedown') {
      const age = timeStamp - cameAt;
      // Don't use `isChosen` for the second half: a hand may move the pointer a little between the two.
      const isSecondHalf = detail > 1 && control !== pressed;
      isLate = isSecondHalf ? age < DOUBLE_CLICK_MS : age < REACTION_MS && !isChosen;
      isLate ||= !isByProgram && hasJustMoved(event);
      if (!isLate) pressed = control;
    }
    // The keyboard and programs can click without pressing a mouse button.
    const isPressed = detail > 0 || button > 0;
    if (!isLate || !isPressed) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // If the row of a chat has just moved away, open this chat, because the user will write to it next.
    const isFirstPress = type === 'mousedown' && detail === 1 && button === 0;
    if (isFirstPress && replaced?.matches('[aria-current]')) {
      replaced.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
      // The second half of a slow double click must not open another chat.
      cameAt = timeStamp;
    }
  };
  for (const type of CLICKS) window.addEventListener(type, ignoreIfLate, { capture: true });
}

const findControl = (element: Element | null) => element?.closest(CONTROLS) ?? null;

const hasJustMoved = ({ target, timeStamp }: Event) =>
  moved !== undefined && timeStamp - moved.at < REACTION_MS && moved.area.contains(target as Node);
