import { type DragEvent, useEffect, useRef, useState } from 'react';
import { ToastUtils } from '../../shared/notices';
import { useSelectedCanWrite } from '../../store/conversations/selected';
import { getState } from '../../store/page_store';
import { LUCIDE_ICONS_UNICODE } from '../../ui/icons/font_icons';
import { LucideIcon } from '../../ui/icons/LucideIcon';
import { stageFiles } from './composer/staged/stage_files';
import { canAttach } from './composer/use_attaching';
import styles from './conversation.module.css';

/**
 * If there was no drag event for this long, the user has stopped dragging. While a file is dragged, there are
 * several events in a second.
 */
const SILENCE_MS = 1000;

/** Adds files that are dropped on the element to the composer of the open chat. Ignores dropped text. */
export function useFileDrop() {
  const [isDraggingFile, setIsDraggingFile] = useState(false);
  const canWrite = useSelectedCanWrite();
  const end = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(end.current), []);
  const follow = (event: DragEvent) => {
    if (!event.dataTransfer.types.includes('Files')) return;
    event.preventDefault();
    setIsDraggingFile(true);
    // Use a timer, since there is no event for a drag that ends outside the window or with Escape.
    clearTimeout(end.current);
    end.current = window.setTimeout(() => setIsDraggingFile(false), SILENCE_MS);
  };
  return {
    isDraggingFile: isDraggingFile && canWrite,
    onDragEnter: follow,
    onDragOver: follow,
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      if (!currentTarget.contains(relatedTarget as Node | null)) setIsDraggingFile(false);
    },
    onDrop(event: DragEvent) {
      setIsDraggingFile(false);
      const { files, items } = event.dataTransfer;
      if (files.length === 0) return;
      event.preventDefault();
      const { selectedConversation } = getState()!.conversations;
      if (selectedConversation && canAttach()) {
        void stageFiles(selectedConversation, leaveOutFolders(items));
      }
    },
  };
}

/** Returns the dropped files. If there are folders among them, tells the user that they can't be sent. */
function leaveOutFolders(items: DataTransferItemList): File[] {
  const dropped = [...items].filter(({ kind }) => kind === 'file');
  const files = dropped.filter(item => !item.webkitGetAsEntry()?.isDirectory);
  if (files.length < dropped.length) ToastUtils.pushFoldersNotSent();
  return files.flatMap(item => item.getAsFile() ?? []);
}

export function VessaFileDropzone() {
  return (
    <div className={styles.dropzone}>
      <LucideIcon unicode={LUCIDE_ICONS_UNICODE.CIRCLE_PLUS} iconSize="max" />
    </div>
  );
}
