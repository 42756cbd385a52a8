import { type RefObject, useEffect, useRef, useState } from 'react';
import { listen } from '../../../shared/events';
import { useSelectedCanWrite } from '../../../store/conversations/selected';
import { useAppSelector } from '../../../store/hooks';
import { getWaitingAttachments } from '../../../store/staged_attachments/slice';
import { VessaEmojiPanel } from '../../../ui/emoji/VessaEmojiPanel';
import { closeSuccessNotices } from '../../../ui/toasts/VessaToastContainer';
import { draftText, moodOutline } from '../feelings/typing';
import { ATTACH_GRADIENTS, AttachSheet } from './attach/AttachSheet';
import { CharacterCount } from './buttons/CharacterCount';
import {
  AddPhotoButton,
  AddStagedAttachmentButton,
  SendMessageButton,
  StartRecordingButton,
  ToggleEmojiButton,
  ToggleGifButton,
} from './buttons/composer_buttons';
import styles from './composer.module.css';
import { useDraft } from './drafts';
import { VessaGifPanel } from './gifs/VessaGifPanel';
import type { Editor } from './input/editor';
import { isSendKey } from './sending/send_key';
import { CompositionTextArea } from './text_area/CompositionTextArea';
import { canAttach, type useAttaching } from './use_attaching';

interface ComposerRowProps {
  conversationKey: string;
  /** The text that would be sent. In it, mentions are account ids. */
  text: string;
  inputRef: RefObject<Editor | null>;
  attaching: ReturnType<typeof useAttaching>;
  onSend: () => void;
  onRecord: () => void;
}

type Panel = 'attach' | 'emoji' | 'gifs';

/** The text field and its buttons. */
export function ComposerRow({
  conversationKey,
  text,
  inputRef,
  attaching,
  onSend,
  onRecord,
}: ComposerRowProps) {
  const canWrite = useSelectedCanWrite();
  const hasFiles = useAppSelector(
    state => getWaitingAttachments(state, conversationKey).length > 0,
  );
  const [panel, setPanel] = useState<Panel>();
  const emojiButton = useRef<HTMLButtonElement>(null);
  const gifButton = useRef<HTMLButtonElement>(null);
  const attachButton = useRef<HTMLButtonElement>(null);
  const mood = moodOutline(draftText(useDraft(conversationKey)));
  const canSend = canWrite && (hasFiles || text !== '');

  // Close the panel when a conversation opens. If the user has just accepted a call, the panel would cover
  // the call's buttons.
  useEffect(() => listen('conversationToOpen', () => setPanel(undefined)), []);

  const close = () => setPanel(undefined);
  const toggle = (wanted: Panel, event?: { detail: number }) => {
    // The second half of a double click must not close the panel again.
    if (event && event.detail > 1) return;
    setPanel(panel === wanted ? undefined : wanted);
  };
  const focus = () => inputRef.current?.focus();
  const { pickFiles, openCamera } = attaching;
  const send = () => {
    closeSuccessNotices();
    onSend();
  };

  return (
    <>
      {/* biome-ignore lint/a11y: for the mouse only, the field itself takes the keys */}
      <div className={styles.row} onClick={focus} onPasteCapture={attaching.handlePaste}>
        <input
          ref={attaching.fileInput}
          type="file"
          multiple
          hidden
          onChange={attaching.onFilesPicked}
        />
        <div className={styles.pill} style={{ boxShadow: `0 0 0 1.5px ${mood}` }}>
          {canWrite && (
            <ToggleEmojiButton ref={emojiButton} onClick={event => toggle('emoji', event)} />
          )}
          <CompositionTextArea
            conversationKey={conversationKey}
            inputRef={inputRef}
            onKeyDown={event => {
              // While there is a draft, Page Up and Page Down don't scroll the messages.
              if (text && /^Page(Up|Down)$/.test(event.key)) event.preventDefault();
              if (!isSendKey(event.nativeEvent)) return;
              event.preventDefault();
              event.stopPropagation();
              // Ignore a repeating Enter. The user may still be holding it down after opening the chat, which
              // must not send the draft.
              if (!event.repeat) send();
            }}
          />
          {/* Next to the text, so that the other buttons stay in place when it disappears. */}
          {!canSend && <AddPhotoButton onClick={openCamera} />}
          {canWrite && <ToggleGifButton ref={gifButton} onClick={event => toggle('gifs', event)} />}
          <AddStagedAttachmentButton
            ref={attachButton}
            onClick={event => (panel === 'attach' || canAttach()) && toggle('attach', event)}
          />
        </div>
        {canSend ? (
          <SendMessageButton onClick={send} />
        ) : (
          <StartRecordingButton onClick={onRecord} />
        )}
        <CharacterCount text={text} />
      </div>
      {panel === 'emoji' && (
        <div className={styles.emojiPanel}>
          <VessaEmojiPanel
            button={emojiButton}
            onEmojiClicked={emoji => inputRef.current?.typeAtCaret(emoji)}
            onClose={() => {
              close();
              focus();
            }}
          />
        </div>
      )}
      {panel === 'gifs' && (
        <VessaGifPanel
          button={gifButton}
          onChosen={gif => attaching.stage([gif])}
          closeGifPicker={close}
        />
      )}
      {panel === 'attach' && (
        <AttachSheet
          button={attachButton}
          onClose={close}
          items={[
            {
              icon: 'photoLibrary',
              label: 'Photos',
              gradient: ATTACH_GRADIENTS.photos,
              onClick: () => pickFiles('image/*,video/*'),
            },
            {
              icon: 'photoCamera',
              label: 'Camera',
              gradient: ATTACH_GRADIENTS.camera,
              onClick: openCamera,
            },
            {
              icon: 'description',
              label: 'Document',
              gradient: ATTACH_GRADIENTS.document,
              onClick: () => pickFiles(''),
            },
          ]}
        />
      )}
    </>
  );
}
