/*
 * Draws the icons of three sets, mostly with their names as captions. The names come from the keys
 * of the icon tables, so a new entry appears in the gallery without a change here.
 */
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { icons, type VessaIconType } from '../icons/icon_table';
import { LucideIcon } from '../icons/LucideIcon';
import { MD, type ProductIconName } from '../icons/product_icons';
import { VessaIcon } from '../icons/VessaIcon';
import { ZeltoIcon } from '../icons/ZeltoIcon';
import { Captioned, Samples } from './samples';

/**
 * These are drawn after the others, without a caption and not at the common size "huge".
 */
const WIDE: VessaIconType[] = ['vessa', 'vessaTokenLogoWithText'];
/**
 * A name added to `WIDE` vanishes from the captioned samples, so it also needs an element of its
 * own at the end of the first row.
 */
const legacyIcons = (Object.keys(icons) as VessaIconType[]).filter(name => !WIDE.includes(name));

export default function Icons() {
  return (
    <>
      <Samples title="VessaIcon">
        {legacyIcons.map(name => (
          <Captioned key={name} caption={name}>
            <VessaIcon iconType={name} iconSize="huge" />
          </Captioned>
        ))}
        <VessaIcon iconType="vessa" iconSize={140} />
        <VessaIcon iconType="vessaTokenLogoWithText" />
      </Samples>
      <Samples title="LucideIcon">
        {Object.entries(LUCIDE_ICONS_UNICODE).map(([name, unicode]) => (
          <Captioned key={name} caption={name}>
            <LucideIcon unicode={unicode} iconSize="large" />
          </Captioned>
        ))}
      </Samples>
      <Samples title="ZeltoIcon">
        {Object.keys(MD).map(name => (
          <Captioned key={name} caption={name}>
            <ZeltoIcon icon={name as ProductIconName} />
          </Captioned>
        ))}
      </Samples>
    </>
  );
}
