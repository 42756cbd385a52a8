/*
 * Shows the form that sets, changes or removes the application password. The action in the page
 * state picks an entry of ACTIONS, which decides the texts and the fields, and the fields write
 * into one object of typed passwords. The button and the Enter key both hand that object to
 * changePassword, which does the checks and the work. While a change runs, the button is disabled
 * and a waiting text is shown.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import {
  type PasswordAction,
  type UserSettingsPageState,
  VessaButtonColor,
  VessaButtonType,
} from '../../../shared/dialogs';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { ModalActionsContainer } from '../../../ui/dialog/parts';
import { SimpleVessaInput } from '../../../ui/inputs/SimpleVessaInput';
import { PanelButtonTextWithSubText } from '../../../ui/panel_rows/PanelButtonText';
import { SettingsPage, SettingsSection } from '../SettingsPage';
import { changePassword, type TypedPasswords, useIsChangingPassword } from './change_password';
import { PasswordStrength } from './PasswordStrength';
import styles from './password.module.css';

/**
 * The name says which typed password the field edits, so one loop can draw the fields of each
 * action.
 */
interface Field {
  name: keyof TypedPasswords;
  placeholder: 'currentPassword' | 'newPassword' | 'passwordConfirm' | 'passwordCreate';
}

const CURRENT: Field = { name: 'current', placeholder: 'currentPassword' };

/**
 * The order of the fields is their order on the page, and the first one gets the focus. Each
 * action lists just the passwords it needs: setting has no current one, and removing has nothing
 * else.
 */
const ACTIONS = {
  set: {
    title: 'passwordSet',
    description: 'setPasswordModalDescription',
    fields: [
      { name: 'next', placeholder: 'passwordCreate' },
      { name: 'confirmation', placeholder: 'passwordCreate' },
    ],
  },
  change: {
    title: 'passwordChange',
    description: 'changePasswordModalDescription',
    fields: [
      CURRENT,
      { name: 'next', placeholder: 'newPassword' },
      { name: 'confirmation', placeholder: 'passwordConfirm' },
    ],
  },
  remove: {
    title: 'passwordRemove',
    description: 'removePasswordModalDescription',
    fields: [CURRENT],
  },
} as const satisfies Record<
  PasswordAction,
  { title: string; description: string; fields: Field[] }
>;

/**
 * Given out by position, not by meaning: "password-input-confirm" is the repeated password when
 * setting one, but the new password when changing it. Reordering the fields of an action moves its
 * test ids too.
 */
const FIELD_TEST_IDS = ['password-input', 'password-input-confirm', 'password-input-reconfirm'];

export function EditPasswordSettingsPage(state: UserSettingsPageState) {
  const action = state.passwordAction ?? 'set';
  const { title, description, fields } = ACTIONS[action];
  // Holds all three passwords whatever the action is. Those without a field stay empty, which is
  // why the button checks only the fields of the current action.
  const [typed, setTyped] = useState<TypedPasswords>({ current: '', next: '', confirmation: '' });
  const isRunning = useIsChangingPassword();
  // Enter calls this even while the button is disabled. That does no harm, because changePassword
  // ignores calls during a change and refuses an empty new or current password that it needs.
  const doChange = () => changePassword(action, typed);
  return (
    <SettingsPage
      state={state}
      buttonChildren={
        <ModalActionsContainer buttonType={VessaButtonType.Outline}>
          <VessaButton
            // Encrypting a large database again takes seconds.
            text={tr(isRunning ? 'waitOneMoment' : title)}
            buttonColor={
              action === 'remove' ? VessaButtonColor.Danger : VessaButtonColor.PrimaryDark
            }
            dataTestId={`${action}-password-button`}
            disabled={isRunning || fields.some(({ name }) => !typed[name])}
            onClick={doChange}
          />
        </ModalActionsContainer>
      }
    >
      <SettingsSection title={{ token: 'password' }}>
        <div className={styles.group}>
          <PanelButtonTextWithSubText text={{ token: title }} subText={{ token: description }} />
          {fields.map(({ name, placeholder }, index) => (
            <SimpleVessaInput
              key={name}
              type="password"
              textSize="md"
              autoFocus={index === 0}
              placeholder={tr(placeholder)}
              value={typed[name]}
              onValueChanged={value => setTyped({ ...typed, [name]: value })}
              onEnterPressed={doChange}
              allowEscapeKeyPassthrough
              inputDataTestId={FIELD_TEST_IDS[index]}
            />
          ))}
        </div>
      </SettingsSection>
      {action !== 'remove' && <PasswordStrength password={typed.next} />}
      <span role="status" className={styles.progress}>
        {isRunning && tr('waitOneMoment')}
      </span>
    </SettingsPage>
  );
}
