import { Fragment } from 'react';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { VessaRadio } from '../../../ui/buttons/VessaRadio';
import { PanelButton, StyledPanelButtonSeparator } from '../../../ui/panel_rows/PanelButton';
import { H8 } from '../../../ui/text/Heading';
import { useTheme } from '../../../ui/themes/current_theme';
import { fitsDesktop, switchThemeTo } from '../../../ui/themes/switch_theme';
import { getThemeColors, type ThemePreview } from '../../../ui/themes/tables/theme_previews';
import type { ThemeId } from '../../../ui/themes/theme_ids';
import styles from './appearance.module.css';
import { chooseLook } from './choose_look';

/** The choice of the theme. Each theme brings its own primary colour. */
export function Themes() {
  const current = useTheme();
  return getThemeColors().map(({ id, title, style }) => (
    <Fragment key={id}>
      <PanelButton
        dataTestId={`${id}-themes-settings-menu-item`}
        choice={{ role: 'radio', isChosen: id === current }}
        onClick={() => chooseLook(() => choose(id))}
      >
        <div className={styles.theme}>
          <ThemeIcon style={style} />
          <H8>{title}</H8>
        </div>
        <VessaRadio value={id} active={id === current} />
      </PanelButton>
      <StyledPanelButtonSeparator />
    </Fragment>
  ));
}

/**
 * Switches to a theme. If the theme doesn't match the desktop's dark or light colours, stops following them.
 * Otherwise the next start would replace the theme.
 */
async function choose(theme: ThemeId): Promise<void> {
  await switchThemeTo({ theme });
  const { hasFollowSystemThemeEnabled } = SettingsKey;
  if (!Storage.getBoolOr(hasFollowSystemThemeEnabled, false) || (await fitsDesktop(theme))) return;
  await Storage.put(hasFollowSystemThemeEnabled, false);
}

/** A small drawing of a chat in the colours of a theme. */
function ThemeIcon({ style }: Pick<ThemePreview, 'style'>) {
  return (
    <div
      className={styles.themeIcon}
      style={{ backgroundColor: style.background, borderColor: style.border }}
    >
      <span style={{ backgroundColor: style.receivedBackground }} />
      <span style={{ backgroundColor: style.sentBackground }} />
    </div>
  );
}
