import type { ComponentProps } from 'react';
import { tr } from '../../localization/locale_tools';
import type { SimpleToken } from '../../localization/tokens';
import { MenuItem } from '../../ui/menus/MenuItem';

interface ActionMenuItemProps
  extends Pick<ComponentProps<typeof MenuItem>, 'iconType' | 'isDangerAction' | 'dataTestId'> {
  label: SimpleToken;
  /** Null if the action isn't offered. In that case, the menu has no entry for it. */
  action: (() => unknown) | null;
}

export function ActionMenuItem({ label, action, ...look }: ActionMenuItemProps) {
  if (!action) return null;
  return (
    <MenuItem {...look} onClick={() => void action()}>
      {tr(label)}
    </MenuItem>
  );
}
