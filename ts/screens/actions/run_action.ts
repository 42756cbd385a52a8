import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import { finishBeforeClosing } from '../../util/unfinished_work';

/**
 * Runs what the user has asked for, for example saving a setting. The application does not close before it
 * has ended. If it fails, say, on a full disk, shows an error notice. Resolves to true if it has succeeded.
 */
export async function runAction(action: () => unknown): Promise<boolean> {
  try {
    await finishBeforeClosing((async () => action())());
    return true;
  } catch (error) {
    log.error('an action of the user failed:', error);
    ToastUtils.pushGenericError();
    return false;
  }
}
