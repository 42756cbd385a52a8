/*
 * Draws a controlled text field: the parent owns the text, gets each change through
 * setStateNickname, and is told through onConfirm when Enter is pressed.
 */
import { tr } from '../../../localization/locale_tools';
import { ClearInputButton } from '../../../ui/inputs/ClearInputButton';
import { ModalSimpleVessaInput } from '../../../ui/inputs/SimpleVessaInput';
import { ZUVODIZU_CONSTANTS } from '../../../util/zuvodizu_constants';

interface NicknameInputProps {
  nickname: string;
  setStateNickname: (nickname: string) => void;
  onConfirm: () => void;
}

/**
 * The field for a nickname. Shows an error if the nickname is too long, because its end is cut off when it is
 * saved.
 */
export function NicknameInput({ nickname, setStateNickname, onConfirm }: NicknameInputProps) {
  // A nickname of exactly the maximum length is still fine. The length counts UTF-16 units, so
  // many emoji count as two or more. Being too long only shows the error; it doesn't keep
  // onConfirm from being called.
  const isTooLong = nickname.length > ZUVODIZU_CONSTANTS.CONTACT_MAX_NAME_LENGTH;
  return (
    <ModalSimpleVessaInput
      value={nickname}
      onValueChanged={setStateNickname}
      onEnterPressed={onConfirm}
      placeholder={tr('nicknameEnter')}
      ariaLabel={tr('nicknameEnter')}
      textSize="md"
      autoFocus
      allowEscapeKeyPassthrough
      providedError={isTooLong ? tr('nicknameErrorShorter') : undefined}
      inputDataTestId="nickname-input"
      errorDataTestId="error-message"
      buttonEnd={
        <ClearInputButton
          show={Boolean(nickname)}
          onClearInputClicked={() => setStateNickname('')}
          dataTestId="clear-nickname-button"
        />
      }
    />
  );
}
