import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';

/** Runs `save`. If it fails, for example on a full disk, shows an error notice instead of throwing. */
export async function changeSetting(save: () => unknown): Promise<void> {
  try {
    await save();
  } catch (error) {
    log.error('a setting was not saved:', error);
    ToastUtils.pushGenericError();
  }
}
