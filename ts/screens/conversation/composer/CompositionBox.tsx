import { useEffect, useRef, useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import {
  useSelectedCanWrite,
  useSelectedConversationKey,
  useSelectedIsBlocked,
} from '../../../store/conversations/selected';
import { useAppSelector } from '../../../store/hooks';
import { getStagedAttachmentsForCurrentConversation } from '../../../store/staged_attachments/slice';
import { useShowBlockUnblock } from '../../actions/block';
import { ComposerRow } from './ComposerRow';
import styles from './composer.module.css';
import type { Editor } from './input/editor';
import { sendFromComposer } from './sending/send_composed';
import { StagedAttachmentList } from './staged/StagedAttachmentList';
import { showStagedFile } from './staged/show_staged_file';
import { useAttaching } from './use_attaching';

interface CompositionBoxProps {
  /** Hears of each message that stands in its chat. */
  onSaved: (conversationId: string) => void;
}

/** Where the next message is written. Each chat has one of its own. */
export function CompositionBox({ onSaved }: CompositionBoxProps) {
  const [conversationKey] = useState(useSelectedConversationKey() as string);
  const canWrite = useSelectedCanWrite();
  const isBlocked = useSelectedIsBlocked();
  const staged = useAppSelector(getStagedAttachmentsForCurrentConversation);
  const inputRef = useRef<Editor>(null);
  const attaching = useAttaching(conversationKey);

  // biome-ignore lint/correctness/useExhaustiveDependencies: after each file the text goes on
  useEffect(() => inputRef.current?.focus(), [staged.length]);
  if (!canWrite && !isBlocked) return null;
  return (
    <div className={styles.box}>
      {staged.length > 0 && (
        <StagedAttachmentList
          conversationKey={conversationKey}
          attachments={staged}
          onClickAttachment={showStagedFile}
          onAddAttachment={attaching.pickFiles}
        />
      )}
      <ComposerRow
        conversationKey={conversationKey}
        inputRef={inputRef}
        attaching={attaching}
        onSend={() => sendFromComposer(onSaved)}
        onRecord={() => {}}
      />
      {isBlocked && <ClickToUnblock conversationKey={conversationKey} />}
    </div>
  );
}

/** Lies over everything, so that a click anywhere asks whether to talk again. */
function ClickToUnblock({ conversationKey }: { conversationKey: string }) {
  const offer = useShowBlockUnblock(conversationKey);
  return (
    <button
      type="button"
      className={styles.clickToUnblock}
      aria-label={tr('blockUnblock')}
      onClick={offer?.cb}
    />
  );
}
