import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { Menu as ContextMenu, type MenuProps } from 'react-contexify';
import 'react-contexify/ReactContexify.css';
import './glass.css';
import { isTestIntegration } from '../../util/env_vars';
import { AtOverlayRoot } from '../layout/OverlayRoot';
import { useDoubleClickGuard } from '../layout/use_double_click_guard';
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
export function Menu({ onVisibilityChange, ...props }: MenuProps) {
  const place = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const handleEnd = useEffectEvent(() => onVisibilityChange?.(false));
  useEffect(() => {
    const menu = place.current?.firstElementChild;
    if (!isOpen || !(menu instanceof HTMLElement)) return undefined;
    const giveKeysBack = takeKeys(menu, () => handleEnd());
    // Close the menu when it loses its last entry, because its message or chat was deleted.
    const observer = new MutationObserver(() => {
      if (!menu.querySelector('[role=menuitem]')) closeContextMenus();
    });
    observer.observe(menu, { childList: true, subtree: true });
    return () => {
      observer.disconnect();
      giveKeysBack();
    };
  }, [isOpen]);
  useDoubleClickGuard(isOpen);
  return (
    <div ref={place}>
      <ContextMenu
        animation={isTestIntegration() ? false : 'fade'}
        tabIndex={-1}
        data-menu-id={props.id}
        {...props}
        onVisibilityChange={isVisible => {
          setIsOpen(isVisible);
          onVisibilityChange?.(isVisible);
        }}
      />
    </div>
  );
}
