import type { KeyboardEvent, MouseEvent } from 'react';
import { setReactionBarTriggerPosition } from '../../../../store/conversations/slice';
import { dispatch } from '../../../../store/page_store';
import { type MenuRectangle, showContextMenu } from '../../../../ui/menus/context_menus';

/** All messages share one menu. */
export const messageContextMenuID = 'message-context-menu';

/** Describes the element on which the menu was opened. */
export interface MenuTrigger {
  /** The index in the message's list of attachments. */
  dataAttachmentIndex?: number;
  triggerUrl?: string;
}

interface Position {
  x: number;
  y: number;
}

export interface MenuOpening {
  event: KeyboardEvent | MouseEvent;
  /** Required for key events, which have no position. */
  triggerPosition?: Position;
}

const MENU_WIDTH_PX = 200;
/**
 * The least distance between the menu and the right edge of the window. The reaction bar is wider than the
 * menu and needs this room.
 */
const SCREEN_RIGHT_MARGIN_PX = 104;
/** The reaction bar fits above the menu if the menu is at least this far from the top of the window. */
const LEAST_Y_BELOW_BAR = 130;
/** How much space the reaction bar needs below the menu if it doesn't fit above. */
const BAR_SPACE = 66;

/** Opens the menu and the reaction bar, at `triggerPosition` or else at the pointer. */
export function showMessageContextMenu({ event, triggerPosition }: MenuOpening): void {
  const { x, y } = triggerPosition ?? getPointer(event);
  const lastX = Math.max(0, window.innerWidth - MENU_WIDTH_PX - SCREEN_RIGHT_MARGIN_PX);
  const props = readTrigger(event.target as Element);
  const show = (position: Position) =>
    showContextMenu({ id: messageContextMenuID, event, position, props });
  let menu = show({ x: Math.max(0, Math.min(x, lastX)), y });
  if (menu && !hasRoomForBar(menu)) menu = show({ x: menu.x, y: LEAST_Y_BELOW_BAR });
  if (!menu) return;
  dispatch(setReactionBarTriggerPosition({ ...menu, offsetX: -menu.width / 2 }));
}

/** Returns true if the reaction bar fits above or below the menu. In a small window it may not. */
function hasRoomForBar({ y, height }: MenuRectangle): boolean {
  return y >= LEAST_Y_BELOW_BAR || y + height + BAR_SPACE <= window.innerHeight;
}

function getPointer(event: KeyboardEvent | MouseEvent): Position {
  if ('clientX' in event) return { x: event.clientX, y: event.clientY };
  throw new Error(
    '[showMessageContextMenu] when called without a MouseEvent and triggerPosition must be provided',
  );
}

function readTrigger(target: Element): MenuTrigger {
  return {
    dataAttachmentIndex: readAttachmentIndex(target),
    triggerUrl: target instanceof HTMLAnchorElement ? (target.getAttribute('href') ?? '') : '',
  };
}

/** Returns the index of the attachment that contains the element, or undefined if there is none. */
export function readAttachmentIndex(target: Element): number | undefined {
  const marked = target.closest<HTMLElement>('[data-attachmentindex]');
  const index = Number(marked?.dataset.attachmentindex);
  return marked && Number.isFinite(index) ? index : undefined;
}
