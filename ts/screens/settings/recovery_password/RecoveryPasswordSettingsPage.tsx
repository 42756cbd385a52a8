/*
 * Shows the recovery words as text or as a QR code, once two checks have passed. The outer
 * component checks that there are words and that they aren't hidden. Only then does it mount
 * `GuardedPage`, which draws nothing until `usePasswordModal` returns true. The password dialog
 * therefore doesn't open for an account without words.
 */
import { useEffect, useMemo, useState } from 'react';
import { SettingsKey } from '../../../data/settings_key';
import { getCurrentRecoveryPhrase, getPasswordHash } from '../../../data/storage';
import { mnDecode } from '../../../identity/mnemonic';
import { tr } from '../../../localization/locale_tools';
import { type UserSettingsPageState, VessaButtonColor } from '../../../shared/dialogs';
import {
  updateEnterPasswordModal,
  updateHideRecoveryPasswordModal,
  userSettingsModal,
} from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { CopyToClipboardButton } from '../../../ui/buttons/CopyToClipboard';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { useIconToImageURL } from '../../../ui/icons/icon_to_url';
import { PanelButtonTextWithSubText } from '../../../ui/panel_rows/PanelButtonText';
import { VessaQRCode } from '../../../ui/qr_code/VessaQRCode';
import { useSetting } from '../../common/hooks/use_setting';
import { SettingsPanelButtonInlineBasic } from '../rows';
import { SettingsPage, SettingsSection } from '../SettingsPage';
import styles from './recovery_password.module.css';

/**
 * Shows the recovery password. If the account has none, or if the user has hidden it for good, opens the
 * first page of the settings instead.
 */
export function RecoveryPasswordSettingsPage(state: UserSettingsPageState) {
  const dispatch = useAppDispatch();
  const words = getCurrentRecoveryPhrase();
  // Follows the setting while the page is open, so the words disappear as soon as the user hides
  // them.
  const isHidden = useSetting(SettingsKey.hideRecoveryPassword);
  const canShow = Boolean(words) && !isHidden;
  // A dispatch must not happen while React draws, so the change of page waits for an effect. Until
  // it takes place, the component draws nothing.
  useEffect(() => {
    if (!canShow) dispatch(userSettingsModal({ userSettingsPage: 'default' }));
  }, [canShow, dispatch]);
  // `canShow` already implies that there are words. Testing `words` too tells TypeScript that it
  // is a string.
  return words && canShow ? <GuardedPage state={state} words={words} /> : null;
}

/**
 * A component of its own, so that its hooks, and with them the password dialog, start only when
 * there is something to show.
 */
function GuardedPage({ state, words }: { state: UserSettingsPageState; words: string }) {
  const dispatch = useAppDispatch();
  // Also used when the password dialog is closed without the password, since this page would stay
  // empty.
  const close = () => dispatch(userSettingsModal({ userSettingsPage: 'default' }));
  // The setter that the dialog receives changes the state of this component. It is then drawn
  // again and gets past this line.
  if (!usePasswordModal(close)) return null;
  return (
    <SettingsPage state={state}>
      <SettingsSection title={{ token: 'vessaRecoveryPassword' }}>
        <RecoveryPassword words={words} />
      </SettingsSection>
      <SettingsSection title={{ token: 'recoveryPasswordVisibility' }}>
        <SettingsPanelButtonInlineBasic
          baseDataTestId="hide-recovery-password"
          text={{ token: 'recoveryPasswordHideRecoveryPassword' }}
          subText={{ token: 'recoveryPasswordHideRecoveryPasswordDescription' }}
          buttonText={tr('hide')}
          buttonColor={VessaButtonColor.Danger}
          onClick={() => dispatch(updateHideRecoveryPasswordModal({ state: 'firstWarning' }))}
        />
      </SettingsSection>
    </SettingsPage>
  );
}

function RecoveryPassword({ words }: { words: string }) {
  // The words and the QR code take turns, starting with the words. The button for copying is there
  // only while the words are visible.
  const [isQrVisible, setIsQrVisible] = useState(false);
  return (
    <div className={styles.group}>
      <PanelButtonTextWithSubText
        text={{ token: 'yourRecoveryPassword' }}
        subText={{ token: 'recoveryPasswordDescription' }}
      />
      {isQrVisible ? (
        <SeedQrCode words={words} />
      ) : (
        <section className={styles.words} aria-label="Recovery password">
          <span data-testid="recovery-password-seed-modal">{words}</span>
        </section>
      )}
      <div className={styles.buttons}>
        {!isQrVisible && (
          <CopyToClipboardButton copyContent={words} buttonColor={VessaButtonColor.TextPrimary} />
        )}
        <VessaButton
          text={tr(isQrVisible ? 'recoveryPasswordView' : 'qrView')}
          buttonColor={VessaButtonColor.TextPrimary}
          onClick={() => setIsQrVisible(!isQrVisible)}
        />
      </div>
    </div>
  );
}

/** A QR code of the 16 bytes that the recovery words stand for, as hexadecimal digits. */
function SeedQrCode({ words }: { words: string }) {
  // Decodes again only if the words change, not when the full screen is switched on or off. The 16
  // bytes make 32 digits.
  const seed = useMemo(() => mnDecode(words, 'english'), [words]);
  const [isFullScreen, setIsFullScreen] = useState(false);
  const { dataURL, iconColor, backgroundColor } = useIconToImageURL('shield');
  return (
    <VessaQRCode
      id="vessa-recovery-password"
      value={seed}
      size={260}
      foregroundColor={iconColor}
      backgroundColor={backgroundColor}
      logoImage={dataURL}
      loading={false}
      fullScreen={isFullScreen}
      onToggleFullScreen={() => setIsFullScreen(!isFullScreen)}
      ariaLabel="Recovery Password QR Code"
      dataTestId="vessa-recovery-password"
      style={{ alignSelf: 'center' }}
    />
  );
}

/**
 * Asks for the application password when the page opens, if one is set. Returns true once the page may be
 * shown.
 */
function usePasswordModal(onClickClose: () => void): boolean {
  const dispatch = useAppDispatch();
  // Read once, as React calls this function only for the first drawing. A password that is set or
  // removed later doesn't change the answer while the page is open.
  const [hasPassword] = useState(() => Boolean(getPasswordHash()));
  // Without a password this starts as true, and the page appears at once. Otherwise only the
  // dialog can make it true, through the setter that it gets below.
  const [passwordValid, setPasswordValid] = useState(!hasPassword);
  // biome-ignore lint/correctness/useExhaustiveDependencies: asks only once
  useEffect(() => {
    // No dialog was opened, so there is nothing to close later.
    if (!hasPassword) return undefined;
    // `onClickClose` is a new function in each drawing of the page. If the effect depended on it,
    // each drawing would close the dialog and open it again.
    dispatch(updateEnterPasswordModal({ setPasswordValid, onClickClose }));
    // Close the dialog when the user leaves the page.
    return () => void dispatch(updateEnterPasswordModal(null));
  }, []);
  return passwordValid;
}
