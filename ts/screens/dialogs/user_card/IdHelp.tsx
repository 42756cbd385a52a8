import type { TokenRecord } from '../../../localization/tokens';
import { shortenDisplayName } from '../../../messaging/profiles/shorten_display_name';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { VessaTooltip } from '../../../ui/popover/VessaTooltip';
import { Localizer } from '../../../ui/text/Localizer';

interface IdHelpProps {
  shownId: string;
  isBlinded: boolean;
  isUnresolved: boolean;
}

/** Why somebody from a community is shown with this id. */
export function IdHelp({ shownId, isBlinded, isUnresolved }: IdHelpProps) {
  const name = shortenDisplayName(useConversationUsernameWithFallback(false, shownId));
  const icon = (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.CIRCLE_HELP}
      iconSize="small"
      iconColor="var(--text-primary-color)"
    />
  );
  if (!isBlinded) return icon;
  const text: TokenRecord = isUnresolved
    ? { token: 'tooltipBlindedIdCommunities' }
    : { token: 'tooltipAccountIdVisible', name };
  return <VessaTooltip content={<Localizer {...text} />}>{icon}</VessaTooltip>;
}
