/*
 * Builds the list of colour samples, one for each theme. Each entry joins a theme id and a
 * translated title with four colours from the palette of that same theme. The palettes are read
 * when the module loads, but `tr` runs on each call, so a list that was built earlier keeps the
 * titles it got then.
 */
import { tr } from '../../../localization/locale_tools';
import type { ThemeId } from '../theme_ids';
import { THEMES } from './colours';

export interface ThemePreview {
  id: ThemeId;
  title: string;
  style: {
    background: string;
    border: string;
    receivedBackground: string;
    sentBackground: string;
  };
}

const { CLASSIC_DARK, CLASSIC_LIGHT, OCEAN_DARK, OCEAN_LIGHT } = THEMES;

/** Returns the colours for the previews of the themes in the appearance settings. */
export function getThemeColors(): ThemePreview[] {
  // The colours are picked by hand, since one name plays different parts in different palettes:
  // the background is COLOR0 in classic dark, but COLOR6 in classic light.
  return [
    {
      id: 'classic-dark',
      title: tr('appearanceThemesClassicDark'),
      style: {
        background: CLASSIC_DARK.COLOR0,
        border: CLASSIC_DARK.COLOR3,
        receivedBackground: CLASSIC_DARK.COLOR2,
        sentBackground: CLASSIC_DARK.PRIMARY,
      },
    },
    {
      id: 'classic-light',
      title: tr('appearanceThemesClassicLight'),
      style: {
        background: CLASSIC_LIGHT.COLOR6,
        border: CLASSIC_LIGHT.COLOR3,
        receivedBackground: CLASSIC_LIGHT.COLOR4,
        sentBackground: CLASSIC_LIGHT.PRIMARY,
      },
    },
    {
      id: 'ocean-dark',
      title: tr('appearanceThemesOceanDark'),
      style: {
        background: OCEAN_DARK.COLOR2,
        border: OCEAN_DARK.COLOR4,
        receivedBackground: OCEAN_DARK.COLOR4,
        sentBackground: OCEAN_DARK.PRIMARY,
      },
    },
    {
      id: 'ocean-light',
      title: tr('appearanceThemesOceanLight'),
      style: {
        background: OCEAN_LIGHT.COLOR7,
        border: OCEAN_LIGHT.COLOR3,
        receivedBackground: OCEAN_LIGHT.COLOR1,
        sentBackground: OCEAN_LIGHT.PRIMARY,
      },
    },
  ];
}
