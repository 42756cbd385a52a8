import { ConvoHub } from '../../../messaging/conversations/registry';
import { ToastUtils } from '../../../shared/notices';
import { log } from '../../../util/logger';
import { callRecipient } from '../../actions/call';

/** Also somebody with whom there is no chat yet. */
export async function callAccount(id: string): Promise<void> {
  try {
    await ConvoHub.use().getOrCreateAndWait(id, 'private');
    callRecipient(id);
  } catch (error) {
    log.error('a line could not be called:', error);
    ToastUtils.pushGenericError();
  }
}
