/*
 * Draws a help icon whose click passes the page's address to a warning dialog instead of opening
 * it directly. The caller's props are spread first, so the fixed icon, label, test id and click
 * handler take precedence over them.
 */
import { APP_URL } from '../../shared/app_url';
import { useAppDispatch } from '../../store/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../ui/icons/font_icons';
import {
  VessaLucideIconButton,
  type VessaLucideIconButtonProps,
} from '../../ui/icons/VessaLucideIconButton';
import { showLinkVisitWarningDialog } from './link_warning';

type HelpDeskButtonProps = Pick<VessaLucideIconButtonProps, 'style' | 'iconSize' | 'iconColor'>;

/** Offers to open the web page that explains account ids. */
export function HelpDeskButton(props: HelpDeskButtonProps) {
  const dispatch = useAppDispatch();
  return (
    <VessaLucideIconButton
      {...props}
      unicode={LUCIDE_ICONS_UNICODE.CIRCLE_HELP}
      ariaLabel="Help desk link"
      dataTestId="vessa-link-helpdesk"
      onClick={() => showLinkVisitWarningDialog(APP_URL.ACCOUNT_IDS, dispatch)}
    />
  );
}
