import { tStripped } from '../../localization/locale_tools';
import { ToastUtils } from '../../shared/notices';
import { DURATION } from '../../util/constants';
import { StatusStore } from '../statuses/store';
import { type JobRecord, PersistedJob } from './job';

/** The number of attempts, and the pause after the first one. Each following pause is three times as long. */
export const STATUS_ATTEMPTS = { maxAttempts: 4, delayBetweenRetries: 5 * DURATION.SECONDS };
const LONGEST_PAUSE = 15 * DURATION.MINUTES;

/**
 * A job that uploads the photo of a status, or sends a status or a receipt. `ts` is the time of the status.
 */
export abstract class StatusJob<
  Data extends JobRecord & { ts: number },
> extends PersistedJob<Data> {
  addJobCheck = () => null;

  override getPauseMs(): number {
    const { currentRetry, delayBetweenRetries } = this.persistedData;
    return Math.min(LONGEST_PAUSE, delayBetweenRetries * 3 ** (currentRetry - 1));
  }

  /** Tells the user that none of our contacts has received our status. */
  override onGivenUp(): void {
    const { ts } = this.persistedData;
    if (!StatusStore.isMine(ts)) return;
    StatusStore.setState(ts, 'failed');
    const description = `My status: ${tStripped('messageStatusFailedToSend')}`;
    ToastUtils.pushToastError('statusFailure', description);
  }
}
