import { ConvoHub } from '../../../messaging/conversations/registry';
import { ToastUtils } from '../../../shared/notices';
import { log } from '../../../util/logger';
import { callRecipient } from '../../actions/call';

/** Calls the owner of an account id. Creates a conversation with them first if there is none yet. */
export async function callAccount(id: string): Promise<void> {
  try {
    await ConvoHub.use().getOrCreateAndWait(id, 'private');
    callRecipient(id);
  } catch (error) {
    log.error('could not call the owner of a Zeltoline:', error);
    ToastUtils.pushGenericError();
  }
}
