import { type ChangeEvent, type ClipboardEvent, useRef } from 'react';
import { ToastUtils } from '../../../shared/notices';
import {
  getSelectedCanAddAttachments,
  getSelectedConversation,
} from '../../../store/conversations/selected';
import { updateCameraModal } from '../../../store/dialogs/slice';
import { dispatch, getState } from '../../../store/page_store';
import { log } from '../../../util/logger';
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
      const { items } = event.clipboardData;
      const picture = [...items].findLast(item => item.type.startsWith('image'))?.getAsFile();
      if ([...items].some(item => item.type.startsWith('text'))) {
        showLinkSharingConfirmationModalDialog(event.clipboardData.getData('text'));
      }
      if (!picture) return;
      if (getSelectedCanAddAttachments(getState()!)) {
        event.preventDefault();
        event.stopPropagation();
        stage([picture]);
      } else log.info('Cannot add attachment from clipboard (canAddAttachments is false)');
    },
  };
}

/** Somebody who has not accepted us yet gets text only. */
export function canAttach(): boolean {
  const convo = getSelectedConversation(getState()!);
  if (!convo?.isPrivate || convo.didApproveMe || convo.isMe) return true;
  ToastUtils.pushNoMediaUntilApproved();
  return false;
}
