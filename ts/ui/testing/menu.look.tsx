import { useEffect } from 'react';
import { contextMenu, Item, Menu, Separator, Submenu } from 'react-contexify';
import 'react-contexify/dist/ReactContexify.css';
import '../menus/glass.css';
import { LUCIDE_ICONS_UNICODE, type LucideUnicode } from '../icons/font_icons';
import { LucideIcon } from '../icons/LucideIcon';
import { Samples } from './samples';

const ID = 'gallery';
const { BAN, BUG, COPY, PIN, REPLY, TRASH2 } = LUCIDE_ICONS_UNICODE;

/** Over text and colours, which show through the glass. */
export default function OpenMenu() {
  useEffect(() => {
    contextMenu.show({ id: ID, event: new MouseEvent('click'), position: { x: 120, y: 120 } });
    // to the third entry, and into its own menu
    requestAnimationFrame(() => {
      for (const key of ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowRight']) {
        window.dispatchEvent(new KeyboardEvent('keydown', { key }));
      }
    });
    return () => contextMenu.hideAll();
  }, []);
  return (
    <>
      <Samples title="What lies behind">
        <div style={{ height: 420, background: 'linear-gradient(45deg, tomato, gold, teal)' }}>
          {'Ada wrote to the whole family about the wedding. '.repeat(40)}
        </div>
      </Samples>
      <Menu id={ID} animation="fade">
        <Item>{draw(REPLY, 'Reply')}</Item>
        <Item>{draw(COPY, 'Copy')}</Item>
        <Separator />
        <Submenu label="More">
          <Item>{draw(PIN, 'Pin')}</Item>
          <Item>{draw(BUG, 'Report')}</Item>
        </Submenu>
        <Item disabled>{draw(BAN, 'Block')}</Item>
        <Item className="danger">{draw(TRASH2, 'Delete')}</Item>
        <Item className="danger" disabled>
          {draw(TRASH2, 'Delete for everyone')}
        </Item>
      </Menu>
    </>
  );
}

function draw(unicode: LucideUnicode, label: string) {
  return (
    <div style={{ display: 'flex', alignItems: 'center', gap: 10 }}>
      <LucideIcon unicode={unicode} iconSize="medium" iconColor="currentColor" />
      {label}
    </div>
  );
}
