/*
 * Shows the token logo, the version and the start of the commit hash as three buttons. The first
 * two lead to web pages by way of a warning dialog, while the third feeds a click counter kept in
 * a local hook.
 */
import { useState } from 'react';
import { tr, tStripped } from '../../../localization/locale_tools';
import { APP_URL } from '../../../shared/app_url';
import { ToastUtils } from '../../../shared/notices';
import { setDebugMode, useDebugMode } from '../../../store/debug/slice';
import { useAppDispatch } from '../../../store/hooks';
import { VessaIconButton } from '../../../ui/icons/VessaIconButton';
import { showLinkVisitWarningDialog } from '../../common/link_warning';
import styles from './home.module.css';

const CLICKS_TO_DEBUG_MODE = 10;

/** Version and commit of the application. Ten clicks on the commit switch the debug menu on or off. */
export function VessaInfo() {
  const dispatch = useAppDispatch();
  const { version, commitHash } = window.versionInfo;
  const toggleDebugMode = useToggleDebugMode();
  const openPage = (url: string) => showLinkVisitWarningDialog(url, dispatch);
  // The release notes address is the base URL with the version appended directly, so the base must
  // end where the version begins. A missing or empty commit hash gives the text for "unknown".
  return (
    <div className={styles.info}>
      <VessaIconButton
        iconType="vessaTokenLogoWithText"
        iconSize="medium"
        iconColor="var(--text-primary-color)"
        ariaLabel="Zelto App Token"
        onClick={() => openPage(APP_URL.TOKEN)}
      />
      <div className={styles.versions}>
        <button type="button" onClick={() => openPage(`${APP_URL.RELEASE_NOTES}${version}`)}>
          v{version}
        </button>
        <button type="button" onClick={toggleDebugMode}>
          {commitHash?.slice(0, 8) || tr('unknown')}
        </button>
      </div>
    </div>
  );
}

function useToggleDebugMode(): () => void {
  const dispatch = useAppDispatch();
  const isOn = useDebugMode();
  // Holds the number of the coming click, hence the start at 1. It lives in the component, so
  // unmounting restarts the count, and slow clicks count as much as fast ones.
  const [clicks, setClicks] = useState(1);
  return () => {
    // Clicks 1 to 9 raise the value to 10 and stop at the next line. The tenth finds 10, sets it
    // back to 1 and goes on to the switch.
    setClicks(clicks === CLICKS_TO_DEBUG_MODE ? 1 : clicks + 1);
    if (clicks < CLICKS_TO_DEBUG_MODE) return;
    dispatch(setDebugMode(!isOn));
    // `isOn` is still the value from before the dispatch, so true means that the mode has just
    // been turned off.
    const text = isOn ? 'debugModeDisabledToastDev' : 'debugModeEnabledToastDev';
    ToastUtils.pushToastSuccess('toggle-debug-mode', tStripped(text));
  };
}
