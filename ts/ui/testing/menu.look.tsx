/*
 * Shows a context menu that is already open, with its submenu, when the section appears. The
 * component renders the menu and a colourful backdrop, then an effect opens the menu by its id and
 * sends key presses to reach the submenu. Leaving the section closes the menu again.
 */
import { useEffect } from 'react';
import { Separator } from 'react-contexify';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { closeContextMenus, showContextMenu } from '../menus/context_menus';
import { Menu, VessaContextMenuContainer } from '../menus/Menu';
import { MenuItem, SubMenuItem } from '../menus/MenuItem';
import { Samples } from './samples';

/**
 * `showContextMenu` finds the menu by this id, so the call and the `Menu` element must use the
 * same one.
 */
const ID = 'gallery';
const BACKGROUND = 'linear-gradient(45deg, tomato, gold, teal)';
const { BAN, BUG, COPY, PIN, REPLY, TRASH2, VOLUME_2 } = LUCIDE_ICONS_UNICODE;

/** An open menu over text and colours, which show through its background. */
export default function OpenMenu() {
  useEffect(() => {
    // No real click exists here, so this event carries no useful coordinates and the position is
    // given separately.
    const event = new MouseEvent('click');
    showContextMenu({ id: ID, event, position: { x: 320, y: 120 } });
    // Opens the submenu of the third entry.
    requestAnimationFrame(() => {
      // The separator takes no step: the three downward presses go to Reply, Copy and
      // Notifications, and the last key opens the submenu.
      for (const key of ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowRight']) {
        window.dispatchEvent(new KeyboardEvent('keydown', { key }));
      }
    });
    // Returns the function itself as the effect's cleanup, so it runs on unmounting and not now.
    return closeContextMenus;
  }, []);
  return (
    <>
      <Samples title="What lies behind">
        <div style={{ height: 420, overflow: 'hidden', background: BACKGROUND }}>
          {'Ada wrote to the whole family about the wedding. '.repeat(40)}
        </div>
      </Samples>
      <VessaContextMenuContainer>
        <Menu id={ID}>
          <MenuItem iconType={REPLY}>Reply</MenuItem>
          <MenuItem iconType={COPY}>Copy</MenuItem>
          <Separator />
          <SubMenuItem label="Notifications" iconType={VOLUME_2}>
            <MenuItem iconType={PIN}>Mentions only</MenuItem>
            <MenuItem iconType={BUG} disabled>
              All messages
            </MenuItem>
          </SubMenuItem>
          <MenuItem iconType={BAN} disabled>
            Block
          </MenuItem>
          <MenuItem iconType="messageTrash" isDangerAction>
            Clear
          </MenuItem>
          <MenuItem iconType={TRASH2} isDangerAction disabled>
            Delete for everyone
          </MenuItem>
        </Menu>
      </VessaContextMenuContainer>
    </>
  );
}
