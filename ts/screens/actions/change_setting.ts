import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';

/** The one place where people learn that a setting could not be saved, for example on a full disk. */
export async function changeSetting(save: () => unknown): Promise<void> {
  try {
    await save();
  } catch (error) {
    log.error('a setting was not saved:', error);
    ToastUtils.pushGenericError();
  }
}
