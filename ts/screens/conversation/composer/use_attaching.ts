import { type ChangeEvent, type ClipboardEvent, useRef } from 'react';
import { ToastUtils } from '../../../shared/notices';
import { getSelectedConversation } from '../../../store/conversations/selected';
import { updateCameraModal } from '../../../store/dialogs/slice';
import { dispatch, getState } from '../../../store/page_store';
import { showLinkSharingConfirmationModalDialog } from './link_preview/offer_previews';
import { stageFiles } from './staged/stage_files';

/** The ways by which somebody adds files to what he writes. They all end in the chat they began in. */
export function useAttaching(conversationKey: string) {
  const fileInput = useRef<HTMLInputElement>(null);
  const stage = (files: File[]) => void stageFiles(conversationKey, files);
  return {
    fileInput,
    stage,
    /** `accept` as the browser's file input has it; without one the last choice holds. */
    pickFiles(accept?: string) {
      if (!canAttach() || !fileInput.current) return;
      if (accept !== undefined) fileInput.current.accept = accept;
      fileInput.current.click();
    },
    onFilesPicked({ target }: ChangeEvent<HTMLInputElement>) {
      const files = [...(target.files ?? [])];
      // the same file can be chosen again
      target.value = '';
      stage(files);
    },
    openCamera() {
      if (canAttach()) dispatch(updateCameraModal({ onCapture: photo => stage([photo]) }));
    },
    handlePaste(event: ClipboardEvent) {
      const text = event.clipboardData.getData('text');
      const files = [...event.clipboardData.files];
      showLinkSharingConfirmationModalDialog(text);
      // spreadsheets add a picture of the cells that were copied
      if (files.length === 0 || (text && !namesFiles(text, files))) return;
      event.preventDefault();
      event.stopPropagation();
      if (canAttach()) stage(files);
    },
  };
}

/** File managers add the paths of the files that were copied. */
function namesFiles(text: string, files: File[]): boolean {
  const lines = text.trim().split(/\r?\n/);
  return lines.every(line => files.some(({ name }) => line.endsWith(name)));
}

/** Tells the user if not: people who haven't accepted us yet get text only. */
export function canAttach(): boolean {
  const convo = getSelectedConversation(getState()!);
  if (convo?.isBlocked) {
    ToastUtils.pushUnblockToSend();
    return false;
  }
  if (!convo?.isPrivate || convo.didApproveMe || convo.isMe) return true;
  ToastUtils.pushNoMediaUntilApproved();
  return false;
}
