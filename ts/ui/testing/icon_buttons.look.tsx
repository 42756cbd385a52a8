/*
 * Renders the icon buttons and count badges in titled rows, so that their variants can be compared
 * side by side. The first row is live: its three buttons call the same handler, which raises one
 * shared counter, and the new number appears in the row's title. The button rows below are static
 * and take their sizes from the table of icon sizes, so a size added there appears here without a
 * change. The badge rows use counts such as 999 and 1000, or 99 and 100, to show both sides of a
 * step in the number of digits.
 */
import { type ReactNode, useState } from 'react';
import { VessaNotificationCount, VessaUnreadCount } from '../icons/count_badges';
import { FileIcon } from '../icons/FileIcon';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { MailWithUnreadIcon } from '../icons/MailWithUnreadIcon';
import { type IconSize, IconSizeToPx } from '../icons/sizes';
import { VessaIconButton } from '../icons/VessaIconButton';
import { VessaLucideIconButton } from '../icons/VessaLucideIconButton';
import { Samples } from './samples';

const { SETTINGS, REPLY } = LUCIDE_ICONS_UNICODE;
/**
 * `Object.keys` returns plain strings, so the cast is needed to pass them as `iconSize`. The
 * samples follow the order of the table's keys.
 */
const sizes = Object.keys(IconSizeToPx) as IconSize[];
const nothing = () => {};

export default function IconButtons() {
  const [presses, setPresses] = useState(0);
  // Adds to the previous value rather than to `presses`, so two presses handled before the next
  // render count as two. The badge rows name their map parameter `count` too, which hides this
  // function there.
  const count = () => setPresses(before => before + 1);
  return (
    <>
      <Samples title={`Pressed ${presses} times`}>
        <VessaIconButton iconType="bell" ariaLabel="drawing" onClick={count} />
        <VessaLucideIconButton
          unicode={SETTINGS}
          iconSize="medium"
          ariaLabel="sign"
          onClick={count}
        />
        <VessaIconButton iconType="bell" ariaLabel="by pointer" tabIndex={-1} onClick={count} />
      </Samples>
      <Samples title="VessaIconButton: sizes, selected, disabled, coloured">
        {sizes.map(size => (
          <VessaIconButton key={size} iconType="pin" iconSize={size} onClick={nothing} />
        ))}
        <VessaIconButton iconType="crown" iconSize="huge" isSelected onClick={nothing} />
        <VessaIconButton iconType="crown" iconSize="huge" disabled onClick={nothing} />
        <VessaIconButton iconType="crown" iconSize="huge" iconColor="var(--danger-color)" />
      </Samples>
      <Samples title="VessaLucideIconButton: sizes, selected, disabled, coloured">
        {sizes.map(size => (
          <VessaLucideIconButton key={size} unicode={REPLY} iconSize={size} onClick={nothing} />
        ))}
        <VessaLucideIconButton unicode={SETTINGS} iconSize="huge" isSelected onClick={nothing} />
        <VessaLucideIconButton unicode={SETTINGS} iconSize="huge" disabled onClick={nothing} />
        <VessaLucideIconButton
          unicode={SETTINGS}
          iconSize="huge"
          iconColor="var(--black-color)"
          backgroundColor="var(--primary-color)"
          padding="6px"
        />
      </Samples>
      <Samples title="VessaUnreadCount, VessaNotificationCount">
        {[1, 42, 999, 1000].map(count => (
          <Place key={count}>
            <VessaUnreadCount count={count} />
          </Place>
        ))}
        {[1, 99, 100].map(count => (
          <Place key={count}>
            <VessaNotificationCount count={count} />
          </Place>
        ))}
      </Samples>
      <Samples title="MailWithUnreadIcon, FileIcon">
        <MailWithUnreadIcon iconSize="small" />
        <MailWithUnreadIcon iconSize="medium" />
        <MailWithUnreadIcon iconSize="max" />
        <FileIcon src="/images/vessa/vessa_icon.png" iconSize="46px" />
      </Samples>
    </>
  );
}

/**
 * Gives a badge a bordered box of 46 by 46 pixels. Because the box is positioned, a child with an
 * absolute position is placed relative to it and not to the page.
 */
function Place({ children }: { children: ReactNode }) {
  // `position` is inferred as a plain string here, which the `style` prop doesn't accept, so the
  // object is cast when it is passed on.
  const look = { position: 'relative', width: 46, height: 46, border: 'var(--default-borders)' };
  return <div style={look as object}>{children}</div>;
}
