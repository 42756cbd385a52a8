/*
 * Draws the help icon for an id and picks its explanation. An id that isn't blinded gets the bare
 * icon, while a blinded one gets a button inside a tooltip. The tooltip's text depends on whether
 * the real id behind the blinded one is known.
 */
import { tStripped } from '../../../localization/locale_tools';
import { shortenDisplayName } from '../../../messaging/profiles/shorten_display_name';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { VessaTooltip } from '../../../ui/popover/VessaTooltip';
import { Localizer } from '../../../ui/text/Localizer';

const LOOK = {
  unicode: LUCIDE_ICONS_UNICODE.CIRCLE_HELP,
  iconSize: 'small',
  iconColor: 'var(--text-primary-color)',
} as const;

interface IdHelpProps {
  shownId: string;
  isBlinded: boolean;
  isUnresolved: boolean;
}

/** Explains which kind of id is shown for a member of a community. */
export function IdHelp({ shownId, isBlinded, isUnresolved }: IdHelpProps) {
  // Only the last case uses the name, but React needs the same hooks on each render, so this stays
  // above the early returns.
  const name = shortenDisplayName(useConversationUsernameWithFallback(true, shownId));
  if (!isBlinded) return <LucideIcon {...LOOK} />;
  if (isUnresolved) {
    return (
      <VessaTooltip content={<Localizer token="tooltipBlindedIdCommunities" />}>
        <HelpIcon text={tStripped('tooltipBlindedIdCommunities')} />
      </VessaTooltip>
    );
  }
  return (
    <VessaTooltip content={<Localizer token="tooltipAccountIdVisible" name={name} />}>
      <HelpIcon text={tStripped('tooltipAccountIdVisible', { name })} />
    </VessaTooltip>
  );
}

/**
 * An icon has no text of its own, so the tooltip's message is passed again as a plain string for
 * screen readers.
 */
function HelpIcon({ text }: { text: string }) {
  return <VessaLucideIconButton {...LOOK} ariaLabel={text} />;
}
