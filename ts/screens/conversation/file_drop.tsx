import { type DragEvent, useState } from 'react';
import { getState } from '../../store/page_store';
import { LUCIDE_ICONS_UNICODE } from '../../ui/icons/font_icons';
import { LucideIcon } from '../../ui/icons/LucideIcon';
import { stageFiles } from './composer/staged/stage_files';
import { canAttach } from './composer/use_attaching';
import styles from './conversation.module.css';

/** Files that are dropped on the element wait in the open chat's composer. Text goes its own way. */
export function useFileDrop() {
  const [isDraggingFile, setIsDraggingFile] = useState(false);
  const follow = (event: DragEvent) => {
    if (!event.dataTransfer.types.includes('Files')) return;
    event.preventDefault();
    setIsDraggingFile(true);
  };
  return {
    isDraggingFile,
    onDragEnter: follow,
    onDragOver: follow,
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      if (!currentTarget.contains(relatedTarget as Node | null)) setIsDraggingFile(false);
    },
    onDrop(event: DragEvent) {
      const files = [...event.dataTransfer.files];
      if (files.length === 0) return;
      event.preventDefault();
      setIsDraggingFile(false);
      const { selectedConversation } = getState()!.conversations;
      if (selectedConversation && canAttach()) {
        void stageFiles(selectedConversation, files);
      }
    },
  };
}

export function VessaFileDropzone() {
  return (
    <div className={styles.dropzone}>
      <LucideIcon unicode={LUCIDE_ICONS_UNICODE.CIRCLE_PLUS} iconSize="max" />
    </div>
  );
}
