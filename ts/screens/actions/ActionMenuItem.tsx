import { type ComponentProps, useState } from 'react';
import { tr } from '../../localization/locale_tools';
import type { SimpleToken } from '../../localization/tokens';
import { MenuItem } from '../../ui/menus/MenuItem';

interface ActionMenuItemProps
  extends Pick<ComponentProps<typeof MenuItem>, 'iconType' | 'isDangerAction' | 'dataTestId'> {
  label: SimpleToken;
  /** Null if the action isn't possible. */
  action: (() => unknown) | null;
}

/**
 * An entry for an action that is possible when the menu opens. If this changes while the menu is open, the
 * entries keep their places, so that the user doesn't click on the wrong one: entries are disabled instead of
 * removed, and none are added.
 */
export function ActionMenuItem({ label, action, ...look }: ActionMenuItemProps) {
  const [isOffered] = useState(action !== null);
  if (!isOffered) return null;
  return (
    <MenuItem {...look} disabled={!action} onClick={() => void action?.()}>
      {tr(label)}
    </MenuItem>
  );
}
