import type { KeyboardEvent, MouseEvent } from 'react';
import { setReactionBarTriggerPosition } from '../../../../store/conversations/slice';
import { dispatch } from '../../../../store/page_store';
import { showContextMenu } from '../../../../ui/menus/context_menus';

/** One menu serves all messages. */
export const messageContextMenuID = 'message-context-menu';

/** On what the menu was opened. */
export interface MenuTrigger {
  /** in the message's list of attachments */
  dataAttachmentIndex?: number;
  triggerUrl?: string;
}

interface Position {
  x: number;
  y: number;
}

export interface MenuOpening {
  event: KeyboardEvent | MouseEvent;
  /** A key has no place of its own. */
  triggerPosition?: Position;
}

/** Leaves room beside the menu for the bar of reactions, which is wider. */
const MENU_WIDTH_PX = 200;
const SCREEN_RIGHT_MARGIN_PX = 104;

/** At the pointer, unless a place is given. The reactions show beside it. */
export function showMessageContextMenu({ event, triggerPosition }: MenuOpening): void {
  const { x, y } = triggerPosition ?? getPointer(event);
  const lastX = Math.max(0, window.innerWidth - MENU_WIDTH_PX - SCREEN_RIGHT_MARGIN_PX);
  const menu = showContextMenu({
    id: messageContextMenuID,
    event,
    position: { x: Math.max(0, Math.min(x, lastX)), y },
    props: readTrigger(event.target as Element),
  });
  if (!menu) return;
  dispatch(setReactionBarTriggerPosition({ ...menu, offsetX: -menu.width / 2 }));
}

function getPointer(event: KeyboardEvent | MouseEvent): Position {
  if ('clientX' in event) return { x: event.clientX, y: event.clientY };
  throw new Error(
    '[showMessageContextMenu] when called without a MouseEvent and triggerPosition must be provided',
  );
}

function readTrigger(target: Element): MenuTrigger {
  const marked = target.closest<HTMLElement>('[data-attachmentindex]');
  const index = Number(marked?.dataset.attachmentindex);
  return {
    dataAttachmentIndex: marked && Number.isFinite(index) ? index : undefined,
    triggerUrl: target instanceof HTMLAnchorElement ? (target.getAttribute('href') ?? '') : '',
  };
}
