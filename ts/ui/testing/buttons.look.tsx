/*
 * Shows buttons, choices, spinners and texts in groups, so that their variants can be compared by
 * eye. The button groups are generated by crossing `VessaButtonType` with `COLORS`, while the
 * other groups are written out by hand. `Buttons` keeps no state: handlers that have nothing to
 * show are empty, and the one toggle that reacts to clicks keeps its state in `Toggle`.
 */
import { type ReactNode, useState } from 'react';
import { VessaButtonColor, VessaButtonType } from '../../shared/dialogs';
import { CopyToClipboardButton, CopyToClipboardIcon } from '../buttons/CopyToClipboard';
import { PlayButtonCenteredAbsolute } from '../buttons/PlayButtonCenteredAbsolute';
import { VessaButton, VessaButtonShape } from '../buttons/VessaButton';
import { VessaRadioGroup } from '../buttons/VessaRadioGroup';
import { VessaToggle } from '../buttons/VessaToggle';
import { PillContainerHoverable } from '../layout/PillContainerHoverable';
import { AnimatedArrowSpinnerIcon, AnimatedSpinnerIcon } from '../loading/AnimatedSpinnerIcon';
import { Spinner } from '../loading/Spinner';
import { VessaProgressBar } from '../loading/VessaProgressBar';
import { VessaSpinner } from '../loading/VessaSpinner';
import { H1, H4, H7, H9 } from '../text/Heading';
import { Localizer } from '../text/Localizer';
import { HintText, Text } from '../text/Text';
import { Captioned, Samples } from './samples';

/**
 * The leading `undefined` adds a button without a colour to each group, to show what `VessaButton`
 * does by default. It has no name to display, so its text becomes "usual", and `String(color)`
 * turns it into the key "undefined".
 */
const COLORS = [undefined, ...Object.values(VessaButtonColor)];
/**
 * `initialItem="two"` refers to a `value` in this list, so renaming a value means changing it
 * there as well. The last entry shows how a disabled choice looks beside enabled ones.
 */
const RADIOS = [
  { value: 'one', label: 'The first' },
  { value: 'two', label: 'The second' },
  { value: 'three', label: 'Not to be had', disabled: true },
];

/**
 * The gallery finds this default export by its file name and offers it as the section `buttons`.
 * With n entries in `COLORS`, a button group holds n + 2 buttons: one per entry, then a disabled
 * and a square one without a colour.
 */
export default function Buttons() {
  return (
    <>
      {Object.values(VessaButtonType).map(buttonType => (
        <Samples key={buttonType} title={`VessaButton, ${buttonType}`}>
          {COLORS.map(color => (
            <VessaButton
              key={String(color)}
              buttonType={buttonType}
              buttonColor={color}
              text={color ?? 'usual'}
            />
          ))}
          <VessaButton buttonType={buttonType} text="disabled" disabled />
          <VessaButton
            buttonType={buttonType}
            buttonShape={VessaButtonShape.Square}
            text="square"
          />
        </Samples>
      ))}
      <Samples title="VessaRadioGroup, VessaToggle, copy and play">
        <VessaRadioGroup items={RADIOS} group="look" initialItem="two" onClick={() => {}} />
        <Toggle />
        <VessaToggle active={false} />
        <CopyToClipboardButton copyContent="copied text" />
        <CopyToClipboardIcon copyContent="copied text" iconSize="large" />
        <div style={{ position: 'relative', width: 60, height: 60 }}>
          <PlayButtonCenteredAbsolute iconSize="huge" />
        </div>
      </Samples>
      <Samples title="Spinners">
        <Captioned caption="VessaSpinner">
          <VessaSpinner $loading />
        </Captioned>
        <Spinner />
        <Spinner size="small" />
        <AnimatedSpinnerIcon size="huge" />
        <AnimatedArrowSpinnerIcon size="huge" />
        <VessaProgressBar
          progress={42.9}
          initialValue={10}
          width="300px"
          title="One moment please..."
          subtitle="Loading your account"
          showPercentage
        />
      </Samples>
      <Samples title="Texts">
        <Stack>
          <H1>H1</H1>
          <H4>H4</H4>
          <H7>H7</H7>
          <H9>H9</H9>
        </Stack>
        <Stack>
          <Text text="Text" />
          <Text text="subtle" $subtle />
          <Text text="cut off at the end" $ellipsisOverflow $maxWidth="80px" />
          <HintText>HintText</HintText>
          <Localizer token="tooltipAccountIdVisible" name="<b>Ada</b> & Bo" />
          <Localizer token="messageRequestsNew" />
        </Stack>
        <PillContainerHoverable onClick={() => {}} $padding="10px" style={{ width: 160 }}>
          PillContainerHoverable
        </PillContainerHoverable>
      </Samples>
    </>
  );
}

/**
 * A separate component, so that a click renders just this toggle again and not the whole section.
 * The toggle beside it in `Buttons` has a fixed `active={false}` and no handler, which shows the
 * off state permanently.
 */
function Toggle() {
  const [isActive, setIsActive] = useState(true);
  return (
    <VessaToggle active={isActive} dataTestId="toggle" onClick={() => setIsActive(!isActive)} />
  );
}

/**
 * Wraps several texts in one element, so that `Samples` receives them as a single child instead of
 * one child per line.
 */
function Stack({ children }: { children: ReactNode }) {
  return <div>{children}</div>;
}
