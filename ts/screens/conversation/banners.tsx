/*
 * Two notices about the selected conversation, each of which renders nothing unless its condition
 * holds. Both read the store, so they follow the selection without props. Only the one for legacy
 * groups reacts to a click.
 */
import { tr } from '../../localization/locale_tools';
import { APP_URL } from '../../shared/app_url';
import {
  getSelectedConversation,
  useSelectedIsLegacyGroup,
  useSelectedWeAreAdmin,
} from '../../store/conversations/selected';
import { useAppDispatch, useAppSelector } from '../../store/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../ui/icons/font_icons';
import { showLinkVisitWarningDialog } from '../common/link_warning';
import { NoticeBanner } from '../common/NoticeBanner';

/** Warns that no node stores the data of the selected group any more. */
export function GroupMarkedAsExpired() {
  // Without a selected conversation this is undefined, which hides the banner just as false does.
  const isExpired = useAppSelector(state => getSelectedConversation(state)?.isExpired03Group);
  if (!isExpired) return null;
  return (
    <NoticeBanner
      text={tr('groupNotUpdatedWarning')}
      dataTestId="group-not-updated-30-days-banner"
    />
  );
}

/** Explains that legacy groups are read-only. */
export function OutdatedLegacyGroupBanner() {
  const dispatch = useAppDispatch();
  const isLegacyGroup = useSelectedIsLegacyGroup();
  // Decides between the texts for admins and members. It is read before the early return to keep
  // the order of hooks constant.
  const weAreAdmin = useSelectedWeAreAdmin();
  if (!isLegacyGroup) return null;
  return (
    <NoticeBanner
      text={tr(
        weAreAdmin ? 'legacyGroupAfterDeprecationAdmin' : 'legacyGroupAfterDeprecationMember',
      )}
      unicode={LUCIDE_ICONS_UNICODE.EXTERNAL_LINK_ICON}
      dataTestId="legacy-group-banner"
      onBannerClick={() => showLinkVisitWarningDialog(APP_URL.GROUPS, dispatch)}
    />
  );
}
