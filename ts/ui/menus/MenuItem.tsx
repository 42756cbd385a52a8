import type { ReactElement } from 'react';
import { Item, type ItemProps, type SubMenuProps, Submenu } from 'react-contexify';
import { isLucideIcon, type LucideUnicode } from '../icons/font_icons';
import type { VessaIconType } from '../icons/icon_table';
import { LucideIcon } from '../icons/LucideIcon';
import { VessaIcon } from '../icons/VessaIcon';
import { SpacerSM } from '../layout/Spacer';
import { closeContextMenus } from './context_menus';
import styles from './menus.module.css';

/** A character of the icon font, the name of an icon in `icon_table.ts`, or an element. */
type MenuIcon = LucideUnicode | VessaIconType | ReactElement;

interface MenuItemProps extends ItemProps {
  iconType?: MenuIcon;
  isDangerAction?: boolean;
  dataTestId?: string;
}

export function MenuItem({
  children,
  iconType,
  isDangerAction,
  dataTestId = 'context-menu-item',
  onClick,
  ...item
}: MenuItemProps) {
  return (
    <Item
      {...item}
      className={isDangerAction ? 'danger' : undefined}
      data-testid={dataTestId}
      onClick={args => {
        // The menu returns the focus to the button that opened it. Keep the browser from pressing that button
        // with the same Enter.
        args.event.preventDefault();
        onClick?.(args);
        closeContextMenus();
      }}
    >
      <div className={styles.entry}>
        {drawIcon(iconType)}
        {children}
      </div>
    </Item>
  );
}

interface SubMenuItemProps extends Omit<SubMenuProps, 'label'> {
  label: string;
  iconType?: LucideUnicode;
}

export function SubMenuItem({ label, iconType, ...submenu }: SubMenuItemProps) {
  const content = (
    <div className={styles.entry}>
      {drawIcon(iconType)}
      {label}
    </div>
  );
  return <Submenu {...submenu} label={content} />;
}

function drawIcon(icon?: MenuIcon) {
  if (!icon) return null;
  const look = { iconSize: 'medium', iconColor: 'currentColor' } as const;
  return (
    <>
      {typeof icon !== 'string' && icon}
      {typeof icon === 'string' && isLucideIcon(icon) && <LucideIcon {...look} unicode={icon} />}
      {typeof icon === 'string' && !isLucideIcon(icon) && <VessaIcon {...look} iconType={icon} />}
      <SpacerSM />
    </>
  );
}
