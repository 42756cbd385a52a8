import { tr } from '../../../localization/locale_tools';
import { useOurAvatarUploadFailed } from '../../../store/user/selectors';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { Flex } from '../../../ui/layout/Flex';

/** The error that is shown after a failed upload of our own picture, until another upload succeeds. */
export function UploadFailed() {
  if (!useOurAvatarUploadFailed()) return null;
  return (
    <Flex
      $container
      $alignItems="center"
      $flexGap="var(--margins-xs)"
      $margin="var(--margins-sm) 0 0"
      style={{ color: 'var(--danger-color)' }}
    >
      <LucideIcon
        unicode={LUCIDE_ICONS_UNICODE.TRIANGLE_ALERT}
        iconSize="small"
        iconColor="currentColor"
      />
      {tr('profileErrorUpdate')}
    </Flex>
  );
}
