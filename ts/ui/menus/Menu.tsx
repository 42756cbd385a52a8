import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { Menu as ContextMenu, type MenuProps } from 'react-contexify';
import 'react-contexify/ReactContexify.css';
import './glass.css';
import { isTestIntegration } from '../../util/env_vars';
import { AtOverlayRoot } from '../layout/OverlayRoot';
import { closeContextMenus, takeKeys } from './context_menus';
import styles from './menus.module.css';

/**
 * The container for menus, which renders them above the page. It moves all its children there, so use it only
 * for menus.
 */
export function VessaContextMenuContainer({ children }: { children: ReactNode }) {
  return (
    <AtOverlayRoot>
      <div className={styles.container}>{children}</div>
    </AtOverlayRoot>
  );
}

export function VessaContextMenuContainerItemsCentered({ children }: { children: ReactNode }) {
  return (
    <VessaContextMenuContainer>
      <div className={styles.centered}>{children}</div>
    </VessaContextMenuContainer>
  );
}

/**
 * A context menu. With `data-leaves-tab`, Tab moves the focus to another element beside the menu. With
 * `data-scrolls`, the menu scrolls if it is taller than the window, but can't have submenus.
 */
export function Menu({ onVisibilityChange, children, ...props }: MenuProps) {
  return (
    <ContextMenu
      animation={isTestIntegration() ? false : 'fade'}
      tabIndex={-1}
      data-menu-id={props.id}
      {...props}
    >
      {children}
      <OpenMenu onVisibilityChange={onVisibilityChange} />
    </ContextMenu>
  );
}

interface OpenMenuProps {
  /** The event that opened the menu. The library adds it to each child of a menu. */
  triggerEvent?: unknown;
  onVisibilityChange: MenuProps['onVisibilityChange'];
}

/**
 * Sends all key presses to the menu while it is open. Rendered inside the menu, because the library's own
 * `onVisibilityChange` comes too late if a menu is closed and opened again at once: the new menu would get no
 * keys.
 */
function OpenMenu({ triggerEvent, onVisibilityChange }: OpenMenuProps) {
  const place = useRef<HTMLSpanElement>(null);
  const handleChange = useEffectEvent((isVisible: boolean) => onVisibilityChange?.(isVisible));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each event opens the menu again
  useEffect(() => {
    const menu = place.current?.parentElement;
    if (!menu) return undefined;
    menu.inert = false;
    const giveKeysBack = takeKeys(menu, () => handleChange(false));
    handleChange(true);
    const observer = new MutationObserver(() => {
      // Close the menu when it loses its last entry, because its message or chat was deleted.
      if (!menu.querySelector('[role=menuitem]')) closeContextMenus();
      if (!menu.matches('[class*=willLeave]')) return;
      giveKeysBack();
      // The library still handles keys while the menu fades out: a typed blank would focus an entry.
      menu.inert = true;
    });
    observer.observe(menu, { childList: true, subtree: true, attributeFilter: ['class'] });
    return () => {
      observer.disconnect();
      giveKeysBack();
    };
  }, [triggerEvent]);
  return <span ref={place} hidden />;
}
