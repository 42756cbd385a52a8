import { createAsyncThunk, type Dispatch } from '@reduxjs/toolkit';
import { ToastUtils } from '../shared/notices';
import { log } from '../util/logger';
import { finishBeforeClosing } from '../util/unfinished_work';

/**
 * Creates an async action with which a dialog saves a change. The application does not close before the
 * change has ended. If it fails, logs the error and shows a notice. The dialog stays open, so that the user
 * can try again.
 */
export function createChange<Change = void, Result = void>(
  name: string,
  run: (change: Change, dispatch: Dispatch) => Promise<Result>,
  tellsOfFailure = true,
) {
  return createAsyncThunk(name, async (change: Change, { dispatch }) => {
    try {
      return await finishBeforeClosing(run(change, dispatch));
    } catch (error) {
      log.error(`${name} failed:`, error);
      if (tellsOfFailure) ToastUtils.pushGenericError();
      throw error;
    }
  });
}
