import { type ChangeEvent, type ClipboardEvent, type RefObject, useRef } from 'react';
import { ToastUtils } from '../../../shared/notices';
import {
  canWriteTo,
  getSelectedConversation,
  takesFiles,
} from '../../../store/conversations/selected';
import { updateCameraModal } from '../../../store/dialogs/slice';
import { dispatch, getState } from '../../../store/page_store';
import type { Editor } from './input/editor';
import { showLinkSharingConfirmationModalDialog } from './link_preview/offer_previews';
import { stageFiles } from './staged/stage_files';

/**
 * Returns functions that attach files to a message. The files are added to this chat, even if the user has
 * opened another one in the meantime.
 */
export function useAttaching(conversationKey: string, textField: RefObject<Editor | null>) {
  const fileInput = useRef<HTMLInputElement>(null);
  const stage = (files: File[]) => void stageFiles(conversationKey, files);
  const stageFrom = (input: HTMLInputElement) => {
    const files = [...(input.files ?? [])];
    // Reset the input, so that the same file can be chosen again.
    input.value = '';
    stage(files);
  };
  return {
    fileInput,
    stage,
    /**
     * Opens the file dialog. `accept` lists the allowed types, as for an `input` element. If `accept` is
     * missing, the list of the last call is used again.
     */
    pickFiles(accept?: string) {
      const input = fileInput.current;
      if (!canAttach() || !input) return;
      if (accept !== undefined) input.accept = accept;
      // If another chat is opened while the file dialog is open, React doesn't call `onFilesPicked`.
      input.onchange = () => input.isConnected || stageFrom(input);
      input.click();
      // Enter sends the chosen files, instead of pressing the same button again.
      textField.current?.focus();
    },
    onFilesPicked: ({ target }: ChangeEvent<HTMLInputElement>) => stageFrom(target),
    openCamera() {
      if (canAttach()) dispatch(updateCameraModal({ onCapture: photo => stage([photo]) }));
    },
    handlePaste(event: ClipboardEvent) {
      showLinkSharingConfirmationModalDialog(event.clipboardData.getData('text'));
      const files = getPastedFiles(event.clipboardData);
      if (files.length === 0) return;
      event.preventDefault();
      event.stopPropagation();
      if (canAttach()) stage(files);
    },
  };
}

/**
 * Returns the files to attach. Spreadsheets copy their cells both as text and as a picture: returns none, so that
 * the text is pasted. File managers copy files together with a list of their paths: returns the files.
 */
export function getPastedFiles(data: DataTransfer): File[] {
  const text = data.getData('text');
  const files = [...data.files];
  return text && !namesFiles(text, files) ? [] : files;
}

/** Returns true if each line of the text is the name or the path of one of the files. */
function namesFiles(text: string, files: File[]): boolean {
  const lines = text.trim().split(/\r?\n/);
  return lines.every(line => files.some(({ name }) => line.endsWith(name)));
}

/**
 * Returns true if files can be sent to the chat, by default to the open one. If not, tells the user why, unless the
 * chat has no composer.
 */
export function canAttach(convo = getSelectedConversation(getState()!)): boolean {
  if (convo?.isBlocked) {
    ToastUtils.pushUnblockToSend();
    return false;
  }
  if (!convo || !canWriteTo(getState()!, convo)) return false;
  if (takesFiles(convo)) return true;
  ToastUtils.pushNoMediaUntilApproved();
  return false;
}
