/*
 * Tests the typed password against a fixed list of patterns and draws each criterion with an icon
 * for met or unmet. It keeps no state and reports nothing back: the result follows from the
 * password and the theme.
 */
import { tr } from '../../../localization/locale_tools';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { PanelButtonTextWithSubText } from '../../../ui/panel_rows/PanelButtonText';
import { Localizer } from '../../../ui/text/Localizer';
import { useTheme } from '../../../ui/themes/current_theme';
import { SettingsSection } from '../SettingsPage';
import styles from './password.module.css';

/**
 * The token is both the text and the React key, so it must be unique. The patterns must not get
 * the g flag, with which test would remember its position between calls. The s flag lets the dot
 * match line breaks, so that any 13 characters count. "Abc1!" meets all criteria but the length.
 */
const CRITERIA = [
  ['passwordStrengthCharLength', /.{13}/s],
  ['passwordStrengthIncludeNumber', /[0-9]/],
  ['passwordStrengthIncludesSymbol', /[!-/:-@[-`{-~]/],
  ['passwordStrengthIncludesUppercase', /[A-Z]/],
  ['passwordStrengthIncludesLowercase', /[a-z]/],
] as const;

/** Shows which criteria of a strong password are met. They are advice only: weaker passwords are accepted. */
export function PasswordStrength({ password }: { password: string }) {
  // Only for met criteria; unmet ones have the danger colour in each theme.
  const metColor = useTheme().includes('classic') ? 'var(--green-color)' : 'var(--blue-color)';
  return (
    <SettingsSection title={{ token: 'strength' }}>
      <div className={styles.group}>
        <PanelButtonTextWithSubText
          text={{ token: 'passwordStrengthIndicator' }}
          subText={{ token: 'passwordStrengthIndicatorDescription' }}
        />
        <ul className={styles.criteria}>
          {CRITERIA.map(([token, pattern]) => {
            const isMet = pattern.test(password);
            return (
              <li key={token} data-met={isMet}>
                <Localizer token={token} />
                <LucideIcon
                  unicode={LUCIDE_ICONS_UNICODE[isMet ? 'CIRCLE_CHECK' : 'CIRCLE_X']}
                  iconSize="small"
                  ariaLabel={tr(isMet ? 'yes' : 'no')}
                  iconColor={isMet ? metColor : 'var(--danger-color)'}
                />
              </li>
            );
          })}
        </ul>
      </div>
    </SettingsSection>
  );
}
