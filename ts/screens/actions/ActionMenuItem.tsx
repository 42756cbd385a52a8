import type { ComponentProps } from 'react';
import { tr } from '../../localization/locale_tools';
import type { SimpleToken } from '../../localization/tokens';
import { MenuItem } from '../../ui/menus/MenuItem';

interface ActionMenuItemProps
  extends Pick<ComponentProps<typeof MenuItem>, 'iconType' | 'isDangerAction' | 'dataTestId'> {
  label: SimpleToken;
  /** what the hook of the action has answered */
  action: (() => unknown) | null;
}

/** An action that is not offered has no entry. */
export function ActionMenuItem({ label, action, ...look }: ActionMenuItemProps) {
  if (!action) return null;
  return (
    <MenuItem {...look} onClick={() => void action()}>
      {tr(label)}
    </MenuItem>
  );
}
