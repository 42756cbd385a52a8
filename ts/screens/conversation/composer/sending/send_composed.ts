/**
 * Sends the content of the composer. The text is read immediately: by the time the files are stored, the user
 * may have opened another chat or begun the next message.
 */
import {
  getFileAndStoreLocally,
  getFileAndStoreLocallyImageBlob,
} from '../../../../messaging/attachments/new_attachment';
import { ConvoHub } from '../../../../messaging/conversations/registry';
import { sendMessage } from '../../../../messaging/sending/send_message';
import type { AttachmentType } from '../../../../shared/attachment_records';
import { listen } from '../../../../shared/events';
import { ToastUtils } from '../../../../shared/notices';
import { canWriteTo } from '../../../../store/conversations/selected';
import { getState } from '../../../../store/page_store';
import { removeStagedAttachments } from '../../../../store/staged_attachments/remove';
import type { StagedAttachment } from '../../../../store/staged_attachments/slice';
import { JobQueues } from '../../../../util/job_queue';
import { log } from '../../../../util/logger';
import { processBatch } from '../../../../util/promise';
import { finishBeforeClosing } from '../../../../util/unfinished_work';
import { warnOfRecoveryPhrase } from '../../../actions/recovery_phrase';
import type { StagedLinkPreviewData } from '../link_preview/fetch_preview';
import { addFiles, type Composed, putBack, readComposer, takeOut } from './composed';

/**
 * Saves the messages of a conversation one after the other, so that a short text doesn't overtake the photos
 * sent before it.
 */
export const savingQueues = new JobQueues();

/** How many photos are scaled down at the same time. With more, some would exceed their time limit. */
const FILES_AT_ONCE = 4;

/** Called when the message has been stored in its conversation. */
type OnSaved = (conversationId: string) => void;

interface Sending {
  conversationId: string;
  /** The link preview that the composer shows. */
  preview: StagedLinkPreviewData | undefined;
  onSaved: OnSaved;
}

export function sendFromComposer({ conversationId, preview, onSaved }: Sending): void {
  const composed = readComposer(conversationId, preview);
  if (!composed) return;
  warnOfRecoveryPhrase(composed.body, () => {
    void finishBeforeClosing(sendComposed(composed, onSaved));
  });
}

async function sendComposed(taken: Composed, onSaved: OnSaved): Promise<void> {
  takeOut(taken);
  const deletion = watchForDeletion(taken.conversationId);
  try {
    await sendWithFiles(taken, deletion, onSaved);
  } finally {
    deletion.stopWatching();
  }
}

async function sendWithFiles(taken: Composed, deletion: Deletion, onSaved: OnSaved): Promise<void> {
  const composed = await addFiles(taken);
  if (!composed) {
    // The user has been told why a file was refused, and can send the message without it.
    putBack(taken);
    return;
  }
  const { conversationId, body, staged } = composed;
  if (!body && staged.length === 0) {
    // The draft is empty, for example because the user pressed Send twice. Show a chosen quote in the composer
    // again.
    putBack(composed);
    return;
  }
  try {
    await savingQueues.of(conversationId).add(() => save(composed, deletion));
  } catch (error) {
    log.error('saving a message failed, it is back in the composer:', error);
    putBack(composed);
    ToastUtils.pushGenericError();
    return;
  }
  const ids = staged.map(one => one.stagedAttachmentId);
  removeStagedAttachments(conversationId, ids);
  onSaved(conversationId);
}

interface Deletion {
  isDone: boolean;
  stopWatching: () => void;
}

/** `isDone` becomes true when the user deletes the chat or all of its messages on this device. */
function watchForDeletion(conversationId: string): Deletion {
  const deletion: Deletion = { isDone: false, stopWatching: () => {} };
  const note = (id: string) => {
    deletion.isDone ||= id === conversationId;
  };
  const stops = [listen('chatDeleted', note), listen('chatCleared', note)];
  deletion.stopWatching = () => {
    for (const stop of stops) stop();
  };
  return deletion;
}

async function save(
  { conversationId, body, staged, quote, preview }: Composed,
  deletion: Deletion,
): Promise<void> {
  const stored = await storeFiles(staged);
  const previews = preview && [await storePreview(preview)];
  // Preparing large photos takes seconds. What the user has deleted meanwhile includes this message.
  if (deletion.isDone) return;
  const convo = ConvoHub.use().findChat(conversationId);
  const state = getState()!;
  const shown = state.conversations.conversationLookup.get(convo?.id ?? '');
  // Another device may have left the community or group, or an admin has deleted the group.
  if (!convo || (shown && !canWriteTo(state, shown))) {
    throw new Error('we can no longer write in this conversation');
  }
  await sendMessage(convo, {
    body,
    attachments: stored,
    preview: previews,
    quote: quote && { author: quote.author, timestamp: quote.referencedMessageSentAt },
  });
}

async function storeFiles(staged: StagedAttachment[]): Promise<AttachmentType[]> {
  const stored: AttachmentType[] = [];
  await processBatch([...staged.entries()], FILES_AT_ONCE, async ([index, one]) => {
    stored[index] = await getFileAndStoreLocally(one);
  });
  return stored;
}

async function storePreview({ url, title, scaledDown }: StagedLinkPreviewData) {
  const image = scaledDown && (await getFileAndStoreLocallyImageBlob(scaledDown));
  return image ? { url, title, image } : { url, title };
}
