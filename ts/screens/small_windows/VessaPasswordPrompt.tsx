import { useState } from 'react';
import { tr } from '../../localization/locale_tools';
import { VessaButtonColor, VessaButtonType } from '../../shared/dialogs';
import { ToastUtils } from '../../shared/notices';
import { VessaButton } from '../../ui/buttons/VessaButton';
import { ModalBasicHeader } from '../../ui/dialog/ModalBasicHeader';
import { ModalActionsContainer, ModalDescription, ModalFlexContainer } from '../../ui/dialog/parts';
import { VessaWrapperModal, WrapperModalWidth } from '../../ui/dialog/VessaWrapperModal';
import { ShowHideVessaInput } from '../../ui/inputs/ShowHideVessaInput';
import { SpacerMD } from '../../ui/layout/Spacer';
import { VessaSpinner } from '../../ui/loading/VessaSpinner';
import { VessaToastContainer } from '../../ui/toasts/VessaToastContainer';
import { log } from '../../util/logger';
import { sleepFor } from '../../util/promise';
import styles from './small_windows.module.css';

/** After this many wrong passwords, the window also offers to delete the data. */
const MAX_LOGIN_TRIES = 3;
/** After a wrong password, the spinner is shown for at least this long. Otherwise it would flicker. */
const SHORTEST_TRY_MS = 500;

interface VessaPasswordPromptProps {
  /** Rejects with an error text for the user. After a success this window closes. */
  onLogin: (passPhrase: string) => Promise<void>;
  clearLocalData: () => void;
  /**
   * True if the database key was lost. Possibly no password opens the database then, so the window offers to
   * delete all data before the first attempt.
   */
  isKeyLost: boolean;
}

export function VessaPasswordPrompt({
  onLogin,
  clearLocalData,
  isKeyLost,
}: VessaPasswordPromptProps) {
  const [password, setPassword] = useState('');
  const [errorCount, setErrorCount] = useState(0);
  const [isLoading, setIsLoading] = useState(false);
  const [isClearing, setIsClearing] = useState(false);

  const initLogin = async () => {
    setIsLoading(true);
    const shortestTry = sleepFor(SHORTEST_TRY_MS);
    try {
      await onLogin(password);
    } catch (error) {
      const text = error instanceof Error ? error.message : String(error);
      log.warn('the database was not opened:', text);
      // Count only wrong passwords, not other errors such as a full disk.
      if (text === tr('passwordIncorrect')) setErrorCount(errorCount + 1);
      await shortestTry;
      ToastUtils.pushToastError('onLogin', text);
    }
    setIsLoading(false);
  };
  const showClearing = () => {
    setErrorCount(0);
    setIsClearing(true);
  };
  const buttons = isClearing ? (
    <>
      {/* In the place of the button that asks this question, so that a double click doesn't answer it. */}
      <VessaButton
        text={tr('cancel')}
        buttonType={VessaButtonType.Simple}
        onClick={() => setIsClearing(false)}
      />
      <DangerButton onClick={clearLocalData} />
    </>
  ) : (
    <>
      {(isKeyLost || errorCount >= MAX_LOGIN_TRIES) && <DangerButton onClick={showClearing} />}
      <VessaButton
        text={tr(errorCount >= MAX_LOGIN_TRIES ? 'tryAgain' : 'done')}
        buttonType={VessaButtonType.Simple}
        onClick={initLogin}
      />
    </>
  );
  return (
    <main className={styles.window}>
      <VessaWrapperModal
        modalId="confirmModal"
        $contentMinWidth={WrapperModalWidth.narrow}
        headerChildren={
          <ModalBasicHeader title={tr(isClearing ? 'clearDevice' : 'passwordEnter')} />
        }
        buttonChildren={
          !isLoading && (
            <ModalActionsContainer buttonType={VessaButtonType.Simple}>
              {buttons}
            </ModalActionsContainer>
          )
        }
      >
        <ModalFlexContainer>
          {isClearing && <ModalDescription localizerProps={{ token: 'clearDeviceDescription' }} />}
          {isLoading && (
            <>
              <VessaSpinner $loading />
              {tr('waitOneMoment')}
              <SpacerMD />
            </>
          )}
          {isKeyLost && !isClearing && !isLoading && (
            <ModalDescription localizerProps={{ token: 'databaseErrorKeyMissing' }} />
          )}
          {!isClearing && !isLoading && (
            <ShowHideVessaInput
              value={password}
              onValueChanged={setPassword}
              onEnterPressed={initLogin}
              placeholder={tr('passwordEnter')}
              ariaLabel={tr('passwordEnter')}
              inputDataTestId="password-input"
              showHideButtonAriaLabels={{ show: 'Reveal password', hide: 'Hide password' }}
              showHideButtonDataTestIds={{
                show: 'reveal-password-toggle',
                hide: 'hide-password-toggle',
              }}
            />
          )}
        </ModalFlexContainer>
      </VessaWrapperModal>
      <VessaToastContainer />
    </main>
  );
}

const DangerButton = ({ onClick }: { onClick: () => void }) => (
  <VessaButton
    text={tr('clearDevice')}
    buttonType={VessaButtonType.Simple}
    buttonColor={VessaButtonColor.Danger}
    onClick={onClick}
  />
);
