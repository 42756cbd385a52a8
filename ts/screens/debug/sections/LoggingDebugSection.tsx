/*
 * Draws the debug menu's logging controls: a button that exports the log, one that deletes old
 * logs, and a toggle for each flag in a fixed list. The delete button keeps its own state, the
 * size of the logs folder, which it asks the main process for on a timer and also takes from the
 * answer to a deletion. The toggles keep no state here; they are handed the caller's forceUpdate.
 */
import { useEffect, useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { getMainProcess } from '../../../shared/main_process';
import { ToastUtils } from '../../../shared/notices';
import { saveLogToDesktop } from '../../../shared/page_logger';
import { DURATION } from '../../../util/constants';
import { Errors } from '../../../util/describe_error';
import type { BooleanFeatureFlag } from '../../../util/feature_flags';
import { formatFileSize } from '../../../util/file_size';
import { log } from '../../../util/logger';
import { DebugButton } from '../DebugButton';
import { DebugMenuSection } from '../DebugMenuSection';
import { FlagToggle } from '../flag_controls';
import type { ForceUpdate } from '../flags';

/**
 * The toggles appear in this order. Each name is also the React key of its toggle, so it may occur
 * only once.
 */
export const LOGGING_FLAGS: BooleanFeatureFlag[] = [
  'debugLogging',
  'debugZuvodizuDumps',
  'debugBuiltSnodeRequests',
  'debugSwarmPolling',
  'debugServerRequests',
  'debugNonSnodeRequests',
  'debugOnionRequests',
  'debugOnionPaths',
  'debugSnodePool',
  'debugOnlineState',
  'debugInsecureNodeFetch',
  'debugKeyboardShortcuts',
];

export function LoggingDebugSection({ forceUpdate }: { forceUpdate: ForceUpdate }) {
  return (
    <DebugMenuSection title="Logging">
      <DebugButton onClick={saveLogToDesktop}>{tr('helpReportABugExportLogs')}</DebugButton>
      <ClearOldLogsButton />
      {LOGGING_FLAGS.map(flag => (
        <FlagToggle key={flag} flag={flag} forceUpdate={forceUpdate} />
      ))}
      <i>"Debug Insecure Node Fetch" will log every single request/response!</i>
    </DebugMenuSection>
  );
}

function ClearOldLogsButton() {
  const [size, setSize] = useState(0);
  useEffect(() => {
    // A failed read shows as size 0 instead of leaving an unhandled rejection each second.
    const read = () => fetchLogSizeFromIpc().then(setSize, () => setSize(0));
    // The first read comes one second after mounting; until then the label shows the initial 0.
    const timer = setInterval(read, DURATION.SECONDS);
    return () => clearInterval(timer);
  }, []);
  const clear = async () => {
    try {
      // The answer is the size that remains, so the label is right at once, without waiting for
      // the next timed read.
      const left = await getMainProcess().call('delete-all-logs', true);
      log.warn(`[debugMenu] ClearOldLogsButton clicked. After clean: ${left}`);
      setSize(left);
      ToastUtils.pushToastInfo('ClearOldLogsButton', 'Cleared old logs!');
    } catch (error) {
      log.error(`[debugMenu] ClearOldLogsButton ${Errors.toString(error)}`);
      ToastUtils.pushToastError('ClearOldLogsButtonError', 'Clearing logs failed! See logs');
    }
  };
  return <DebugButton onClick={clear}>Clear old logs {formatFileSize(size)}</DebugButton>;
}

const fetchLogSizeFromIpc = () => getMainProcess().call('get-logs-folder-size');
