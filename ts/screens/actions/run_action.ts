import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import { finishBeforeClosing } from '../../util/unfinished_work';

/**
 * Runs an action of the user, for example saving a setting. The application does not close before the action
 * has ended. If the action fails, shows an error notice and resolves to false.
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
