import { useState } from 'react';
import { focusVisibleCloseOutline } from '../buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { VessaLucideIconButton } from '../icons/VessaLucideIconButton';
import { alignButtonEndAbsoluteButtonStyle, type FieldProps, hasError } from './InputFrame';
import { SimpleVessaInput } from './SimpleVessaInput';

interface ForEachState {
  hide: string;
  show: string;
}

type ShowHideVessaInputProps = Pick<
  FieldProps,
  | 'allowEscapeKeyPassthrough'
  | 'ariaLabel'
  | 'errorDataTestId'
  | 'inputDataTestId'
  | 'onEnterPressed'
  | 'onValueChanged'
  | 'padding'
  | 'placeholder'
  | 'providedError'
  | 'value'
> & { showHideButtonAriaLabels: ForEachState; showHideButtonDataTestIds: ForEachState };

/** A password field whose characters can be shown. */
export function ShowHideVessaInput({
  showHideButtonAriaLabels,
  showHideButtonDataTestIds,
  ...props
}: ShowHideVessaInputProps) {
  const [forceShow, setForceShow] = useState(false);
  return (
    <SimpleVessaInput
      {...props}
      type={forceShow ? 'text' : 'password'}
      autoFocus
      buttonEnd={
        <ShowHideButton
          forceShow={forceShow}
          toggleForceShow={() => setForceShow(!forceShow)}
          hasError={hasError(props.providedError)}
          ariaLabels={showHideButtonAriaLabels}
          dataTestIds={showHideButtonDataTestIds}
        />
      }
    />
  );
}

interface ShowHideButtonProps {
  forceShow: boolean;
  toggleForceShow: () => void;
  hasError: boolean;
  ariaLabels: ForEachState;
  dataTestIds: ForEachState;
}

function ShowHideButton({
  forceShow,
  toggleForceShow,
  hasError,
  ariaLabels,
  dataTestIds,
}: ShowHideButtonProps) {
  const action = forceShow ? 'hide' : 'show';
  return (
    <VessaLucideIconButton
      unicode={forceShow ? LUCIDE_ICONS_UNICODE.EYE_OFF : LUCIDE_ICONS_UNICODE.EYE}
      iconSize="large"
      iconColor={hasError ? 'var(--danger-color)' : 'var(--text-secondary-color)'}
      ariaLabel={ariaLabels[action]}
      dataTestId={dataTestIds[action]}
      style={alignButtonEndAbsoluteButtonStyle()}
      focusVisibleEffect={focusVisibleCloseOutline}
      onClick={toggleForceShow}
    />
  );
}
