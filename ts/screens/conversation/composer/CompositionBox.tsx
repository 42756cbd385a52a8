import { type KeyboardEvent, useRef } from 'react';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import {
  useSelectedCanWrite,
  useSelectedConversationKey,
  useSelectedIsBlocked,
} from '../../../store/conversations/selected';
import { useAppSelector } from '../../../store/hooks';
import { getWaitingAttachments } from '../../../store/staged_attachments/slice';
import { isEnterKey } from '../../../ui/keyboard/key_predicates';
import { ComposerActionButton } from './buttons/composer_buttons';
import styles from './composer.module.css';
import { getSendableText, useDraft } from './drafts';
import type { Editor } from './input/editor';
import { sendFromComposer } from './sending/send_composed';
import { CompositionTextArea } from './text_area/CompositionTextArea';

interface CompositionBoxProps {
  /** The message stands in its chat. */
  onSaved: (conversationId: string) => void;
}

export function CompositionBox({ onSaved }: CompositionBoxProps) {
  const conversationKey = useSelectedConversationKey() as string;
  const typingEnabled = useSelectedCanWrite();
  const isBlocked = useSelectedIsBlocked();
  const draft = useDraft(conversationKey);
  const hasFiles = useAppSelector(
    state => getWaitingAttachments(state, conversationKey).length > 0,
  );
  const inputRef = useRef<Editor>(null);
  const send = () => sendFromComposer(onSaved);

  if (!typingEnabled && !isBlocked) return null;
  const canSend = typingEnabled && (hasFiles || getSendableText(draft) !== '');

  const handleKeyDown = (event: KeyboardEvent) => {
    if (!isEnterKey(event) || event.nativeEvent.isComposing) return;
    if (event.shiftKey !== Storage.getBoolOr(SettingsKey.hasShiftSendEnabled, false)) return;
    event.preventDefault();
    event.stopPropagation();
    send();
  };
  return (
    <div className={styles.box}>
      {/* biome-ignore lint/a11y: for the mouse only, the field itself takes the keys */}
      <div className={styles.row} onClick={() => inputRef.current?.focus()}>
        <div className={styles.pill}>
          <CompositionTextArea
            key={conversationKey}
            conversationKey={conversationKey}
            inputRef={inputRef}
            onKeyDown={handleKeyDown}
          />
        </div>
        {canSend && (
          <ComposerActionButton
            icon="send"
            iconSize={22}
            label="Send"
            data-testid="send-message-button"
            onClick={send}
          />
        )}
      </div>
    </div>
  );
}
