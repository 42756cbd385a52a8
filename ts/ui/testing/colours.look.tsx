/*
 * Shows the palette of the current theme as small coloured boxes: previews of the themes and
 * primary colours first, then the theme's own colour variables. A group of fonts between them
 * checks weights, scripts and emoji. The boxes for variables use `var(...)`, which the browser
 * resolves, whereas their captions contain values read while rendering.
 */
import { usePrimaryColor, useTheme } from '../themes/current_theme';
import { getPrimaryColors } from '../themes/tables/primary_colors';
import { getThemeColors } from '../themes/tables/theme_previews';
import { allThemes } from '../themes/tables/theme_variables';
import { getThemeValue } from '../themes/variables';
import { Captioned, Samples } from './samples';

/**
 * The suffix matters twice: it selects the variables to show, and the caption removes it by
 * position. `slice(2, -6)` drops the leading `--` and the six characters of `-color`, so
 * `--danger-color` is captioned "danger".
 */
const variables = Object.keys(allThemes).filter(name => name.endsWith('-color'));

export default function Colours() {
  const theme = useTheme();
  const primaryColor = usePrimaryColor();
  return (
    <>
      <Samples title={`${theme}, ${primaryColor}`}>
        {getThemeColors().map(({ id, title, style }) => (
          <Captioned key={id} caption={title}>
            <Swatch color={style.background} border={style.border} />
            <Swatch color={style.receivedBackground} />
            <Swatch color={style.sentBackground} />
          </Captioned>
        ))}
        {getPrimaryColors().map(({ id, color }) => (
          <Captioned key={id} caption={id}>
            <Swatch color={color} />
          </Captioned>
        ))}
      </Samples>
      <Samples title="Fonts">
        {[400, 500, 600, 700, 900].map(fontWeight => (
          <span key={fontWeight} style={{ fontWeight }}>
            Ẹ káàárọ̀ {fontWeight}
          </span>
        ))}
        <span style={{ fontFamily: 'var(--font-mono)' }}>05a1b2c3</span>
        <span>Ɓarka da zuwa, Привет, مرحبا</span>
        <span style={{ fontSize: 24 }}>☀️ 👩🏾‍🚀 🇳🇬 1️⃣ ❤️ ₦</span>
      </Samples>
      <Samples title="The theme's variables">
        {variables.map(name => (
          <Captioned key={name} caption={`${name.slice(2, -6)} ${getThemeValue(name)}`}>
            <Swatch color={`var(${name})`} />
          </Captioned>
        ))}
      </Samples>
    </>
  );
}

/**
 * The border outlines a colour that equals the page behind it. Leaving out `border` or passing
 * `undefined` gives the general border colour.
 */
function Swatch({ color, border = 'var(--borders-color)' }: { color: string; border?: string }) {
  const look = { width: 44, height: 26, border: `1px solid ${border}`, background: color };
  return <div style={look} />;
}
