/*
 * Shows text fields and settings rows in their various states. The fields can be edited: each is
 * wrapped in `Field`, which holds the text and passes it with its setter to a render function. The
 * rows are fixed pictures of a state, since their `active` and `isSelected` values are constants
 * and their handler does nothing.
 */
import { useState } from 'react';
import { VessaButtonColor } from '../../shared/dialogs';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { ClearInputButton } from '../inputs/ClearInputButton';
import type { FieldProps } from '../inputs/InputFrame';
import { ShowHideVessaInput } from '../inputs/ShowHideVessaInput';
import { ModalSimpleVessaInput, SimpleVessaInput } from '../inputs/SimpleVessaInput';
import { SimpleVessaTextarea } from '../inputs/SimpleVessaTextarea';
import { PanelButtonGroup, PanelLabelWithDescription } from '../panel_rows/PanelButton';
import { PanelButtonText, PanelButtonTextWithSubText } from '../panel_rows/PanelButtonText';
import { PanelIconButton, PanelIconLucideIcon } from '../panel_rows/PanelIconButton';
import {
  PanelChevronButton,
  PanelRadioButton,
  PanelToggleButton,
  PanelWithButtonInline,
} from '../panel_rows/rows_with_action';
import { Samples } from './samples';

/**
 * Forces a line break in the first row, to check that the text and the chevron at the end stay
 * aligned.
 */
const LONG_TITLE = 'A title so long that it needs a second line beside whatever stands at the end';

/**
 * The four fields differ in what they add to the same `value` and `onValueChanged` pair: a
 * placeholder, an error with a button, a show and hide button, or several lines. The second group
 * repeats the rows in a wide panel of 480 pixels and a side panel of 360.
 */
export default function Fields() {
  // One empty handler for clicks, selection and clearing, so "Ada" is not cleared by it and the
  // row "On" stays on. It is unrelated to the bare `show` attribute of `ClearInputButton`, which
  // is shorthand for `show={true}`.
  const show = () => {};
  return (
    <>
      <Samples title="Fields">
        <Field>{props => <SimpleVessaInput {...props} placeholder="A name" />}</Field>
        <Field value="Ada">
          {props => (
            <ModalSimpleVessaInput
              {...props}
              providedError="This name is taken"
              buttonEnd={<ClearInputButton show onClearInputClicked={show} />}
            />
          )}
        </Field>
        <Field value="secret">
          {props => (
            <ShowHideVessaInput
              {...props}
              showHideButtonAriaLabels={{ hide: 'Hide', show: 'Show' }}
              showHideButtonDataTestIds={{ hide: 'hide', show: 'show' }}
            />
          )}
        </Field>
        <Field value={'Several\nlines\nof text'}>
          {props => <SimpleVessaTextarea {...props} />}
        </Field>
      </Samples>
      <Samples title="Rows">
        <div style={{ width: 480 }}>
          <PanelLabelWithDescription
            title={{ token: 'appearanceThemes' }}
            description={{ token: 'settingsRestartDescription' }}
          />
          <PanelButtonGroup>
            <PanelChevronButton
              baseDataTestId="look"
              textElement={<PanelButtonText label={LONG_TITLE} />}
              onClick={show}
            />
            <PanelChevronButton
              baseDataTestId="busy"
              textElement={<PanelButtonText label="Busy" />}
              onClick={show}
              showAnimatedSpinnerIcon
            />
            <PanelToggleButton
              active
              textElement={
                <PanelButtonTextWithSubText label="On" subText={{ token: 'errorGeneric' }} />
              }
              onClick={show}
            />
            <PanelRadioButton
              value="radio"
              isSelected
              textElement={<PanelButtonText label="Chosen" />}
              onSelect={show}
            />
            <PanelWithButtonInline
              buttonText="Do it"
              buttonColor={VessaButtonColor.Danger}
              textElement={<PanelButtonText label="A button inside" />}
              onClick={show}
            />
            <PanelToggleButton
              active={false}
              disabled
              textElement={<PanelButtonText label="Disabled" />}
              onClick={show}
            />
          </PanelButtonGroup>
        </div>
        <div style={{ width: 360 }}>
          <PanelButtonGroup isSidePanel>
            <PanelIconButton
              text={{ token: 'copy' }}
              iconElement={<PanelIconLucideIcon unicode={LUCIDE_ICONS_UNICODE.COPY} />}
              onClick={show}
            />
            <PanelIconButton
              text={{ token: 'delete' }}
              subText={{ token: 'errorGeneric' }}
              color="var(--danger-color)"
              iconElement={<PanelIconLucideIcon unicode={LUCIDE_ICONS_UNICODE.TRASH2} />}
              onClick={show}
            />
          </PanelButtonGroup>
        </div>
      </Samples>
    </>
  );
}

/**
 * `children` is a function and not an element, because the input needs the current text, which
 * exists only inside `Field`. Picking the two properties from `FieldProps` lets the compiler
 * report a sample that no longer fits the inputs.
 */
interface FieldSampleProps {
  value?: string;
  children: (props: Pick<FieldProps, 'onValueChanged' | 'value'>) => React.ReactNode;
}

/**
 * `value` is just the starting text, hence the local name `firstValue`: a later change of the prop
 * has no effect. Without it the text is '', which lets the placeholder of the first sample appear.
 */
function Field({ value: firstValue = '', children }: FieldSampleProps) {
  // The names match the properties of the inputs, so the pair can be spread into them directly.
  // For "Ada", a call of `onValueChanged('Adam')` renders `Field` again and hands "Adam" to the
  // function.
  const [value, onValueChanged] = useState(firstValue);
  return <div style={{ width: 260 }}>{children({ value, onValueChanged })}</div>;
}
