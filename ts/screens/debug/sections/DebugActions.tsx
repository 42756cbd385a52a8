import { useState } from 'react';
import { UserUtils } from '../../../identity/user';
import { tr } from '../../../localization/locale_tools';
import { fetchLatestRelease } from '../../../network/fetch_latest_release';
import { getLatestReleaseFromFileServer } from '../../../network/file_server/file_server_api';
import { APP_URL } from '../../../shared/app_url';
import { VessaButtonColor } from '../../../shared/dialogs';
import { getMainProcess } from '../../../shared/main_process';
import { ToastUtils } from '../../../shared/notices';
import {
  ALPHA_CHANNEL,
  type ReleaseChannel,
  STABLE_CHANNEL,
} from '../../../shared/release_channels';
import { setDebugMode } from '../../../store/debug/slice';
import { updateDebugMenuModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { Errors } from '../../../util/describe_error';
import { log } from '../../../util/logger';
import { DebugButton } from '../DebugButton';
import { DebugMenuSection } from '../DebugMenuSection';

export function DebugActions() {
  const dispatch = useAppDispatch();
  const commit = window.getCommitHash();
  const exit = () => {
    dispatch(setDebugMode(false));
    dispatch(updateDebugMenuModal(null));
  };
  return (
    <DebugMenuSection title="Actions" rowWrap>
      <DebugButton buttonColor={VessaButtonColor.Danger} onClick={exit}>
        Exit Debug Mode
      </DebugButton>
      <OfflineButton />
      {commit && (
        <DebugButton onClick={() => window.openExternal(`${APP_URL.COMMIT}${commit}`)}>
          Go to commit
        </DebugButton>
      )}
      <DebugButton
        onClick={() => window.openExternal(`${APP_URL.RELEASE_NOTES}${window.getVersion()}`)}
      >
        {tr('updateReleaseNotes')}
      </DebugButton>
      <ButtonWithSpinner label="Check for updates" work={checkForUpdates} />
      {[STABLE_CHANNEL, ALPHA_CHANNEL].map(channel => (
        <ButtonWithSpinner
          key={channel}
          label={`Check ${channel} version`}
          work={() => checkVersion(channel as ReleaseChannel)}
        />
      ))}
      <DebugButton onClick={window.openStorageProfile}>Open storage profile</DebugButton>
    </DebugMenuSection>
  );
}

/** Switches `window.isOnline`. While it is false, the application neither polls nor builds onion paths. */
function OfflineButton() {
  const [isOnline, setIsOnline] = useState(window.isOnline);
  const direction = isOnline ? 'offline' : 'online';
  const toggle = () => {
    log.warn(`[debugMenu] OfflineButton: Going ${direction}`);
    window.isOnline = !isOnline;
    setIsOnline(!isOnline);
  };
  return <DebugButton onClick={toggle}>Go {direction}</DebugButton>;
}

function ButtonWithSpinner({ label, work }: { label: string; work: () => Promise<void> }) {
  const [runs, setRuns] = useState(0);
  const run = async () => {
    setRuns(count => count + 1);
    await work();
    setRuns(count => count - 1);
  };
  return <DebugButton onClick={run}>{runs > 0 ? <VessaSpinner $loading /> : label}</DebugButton>;
}

async function checkForUpdates(): Promise<void> {
  const name = '[updater] [debugMenu] CheckForUpdatesButton';
  log.warn(`${name} clicked! Current version`, window.getVersion());
  try {
    const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
    const version = await fetchLatestRelease.fetchReleaseFromFSAndUpdateMain(privKeyBytes, true);
    if (!version) throw new Error('No version returned from fileserver');
    if (await getMainProcess().call('force-update-check')) return;
    ToastUtils.pushToastError('CheckForUpdatesButton', 'Check for updates failed! See logs');
  } catch (error) {
    log.error(name, Errors.toString(error));
  }
}

async function checkVersion(channel: ReleaseChannel): Promise<void> {
  try {
    const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
    const release = await getLatestReleaseFromFileServer(privKeyBytes, channel);
    if (!release) {
      ToastUtils.pushToastError('CheckVersionButton', `Failed to fetch ${channel} release`);
      return;
    }
    const { version } = window.versionInfo;
    ToastUtils.pushToastInfo('CheckVersionButtonAvailable', `Available: v${release[0]}`);
    ToastUtils.pushToastInfo('CheckVersionButtonCurrent', `Current: v${version}`);
  } catch (error) {
    log.error(`[debugMenu] CheckVersionButton checking ${channel} channel`, Errors.toString(error));
    ToastUtils.pushToastError('CheckVersionButton', `Failed to fetch ${channel} release`);
  }
}
