import type { ReactElement } from 'react';
import type { TokenRecord } from '../../../../localization/tokens';
import type { LucideUnicode } from '../../../../ui/icons/font_icons';
import { PanelIconButton, PanelIconLucideIcon } from '../../../../ui/panel_rows/PanelIconButton';

export interface OfConversation {
  conversationId: string;
}

interface ActionRowProps {
  /** Without one there is no row. */
  onClick: (() => unknown) | null | undefined;
  text: TokenRecord;
  /** a sign of the icon font, or an icon */
  icon: LucideUnicode | ReactElement;
  /** what is set now */
  subText?: TokenRecord;
  isDestructive?: boolean;
  dataTestId: string;
  subTextDataTestId?: string;
}

/** Something that can be done to the conversation. */
export function ActionRow({ onClick, icon, isDestructive, ...row }: ActionRowProps) {
  if (!onClick) return null;
  return (
    <PanelIconButton
      {...row}
      color={isDestructive ? 'var(--danger-color)' : undefined}
      iconElement={typeof icon === 'string' ? <PanelIconLucideIcon unicode={icon} /> : icon}
      onClick={() => onClick()}
    />
  );
}
