import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { tr } from '../../../localization/locale_tools';
import { listen } from '../../../shared/events';
import { ToastUtils } from '../../../shared/notices';
import { getHasOngoingCall } from '../../../store/calls/selectors';
import { useIsIncomingRequest } from '../../../store/conversations/hooks';
import {
  useSelectedCanWrite,
  useSelectedConversationKey,
  useSelectedIsBlocked,
} from '../../../store/conversations/selected';
import { useAppSelector } from '../../../store/hooks';
import { getStagedAttachmentsForCurrentConversation } from '../../../store/staged_attachments/slice';
import { isEditableTarget } from '../../../ui/keyboard/keys';
import { finishBeforeClosing } from '../../../util/unfinished_work';
import { useShowBlockUnblock } from '../../actions/block';
import { useIsInScope } from '../../common/keyboard/focus_scope';
import { ComposerRow } from './ComposerRow';
import styles from './composer.module.css';
import { getDraftForConversation, getUntrimmedText, useDraft } from './drafts';
import type { Editor } from './input/editor';
import { StagedLinkPreview } from './link_preview/StagedLinkPreview';
import { useLinkPreview } from './link_preview/use_link_preview';
import {
  useQuotedMessage,
  VessaQuotedMessageComposition,
} from './quote/VessaQuotedMessageComposition';
import { closeNote, hasOpenNote, keepNote } from './recorder/open_notes';
import { VessaRecording } from './recorder/VessaRecording';
import { sendFromComposer } from './sending/send_composed';
import { sendVoiceNote } from './sending/send_voice_note';
import { StagedAttachmentList } from './staged/StagedAttachmentList';
import { canAttach, useAttaching } from './use_attaching';

interface CompositionBoxProps {
  /** Called when a message from the composer has been stored in its conversation. */
  onSaved: (conversationId: string) => void;
}

/** The composer of the open chat. Each chat has its own instance. */
export function CompositionBox({ onSaved }: CompositionBoxProps) {
  const [conversationKey] = useState(useSelectedConversationKey() as string);
  const canWrite = useSelectedCanWrite();
  const hasCall = useAppSelector(getHasOngoingCall);
  const isRequest = useIsIncomingRequest(conversationKey);
  const isPanelOpen = useAppSelector(state => state.conversations.showRightPanel);
  const isBlocked = useSelectedIsBlocked();
  const staged = useAppSelector(getStagedAttachmentsForCurrentConversation);
  const inputRef = useRef<Editor>(null);
  const quote = useQuotedMessage();
  // In this text, mentions are ids. A mentioned person may have a link as their name, which must not be fetched.
  const text = getUntrimmedText(useDraft(conversationKey));
  const link = useLinkPreview(text, staged.length === 0 && !quote);
  const attaching = useAttaching(conversationKey, inputRef);

  const [isRecording, setIsRecording] = useState(() => hasOpenNote(conversationKey));

  const isFree = useIsInScope({ scope: 'mainScreen' });
  const isFocusDue = useRef(false);
  const [choices, setChoices] = useState(0);
  useEffect(() => {
    // `flushSync` moves the focus immediately. Otherwise, a letter typed in the next few milliseconds would be lost.
    return listen('openChatChosen', () => flushSync(() => setChoices(count => count + 1)));
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these changes moves the focus to the text field
  useEffect(() => {
    isFocusDue.current = !isPanelOpen;
  }, [choices, quote, canWrite, isRecording, isPanelOpen]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each file that is added or removed
  useEffect(() => {
    // Reading and sending files takes a while. If the user has moved on to a button by keyboard, leave the focus
    // there: in the text field, Enter would send the unfinished message.
    if (!isPanelOpen && !isUsingKeyboard()) isFocusDue.current = true;
  }, [staged.length]);
  useEffect(() => {
    // Focus the text field after a change of the composer, such as a new quote. While a dialog is open, or if
    // the user is typing in another field, keep the focus there.
    if (!isFree || !isFocusDue.current) return;
    isFocusDue.current = false;
    if (!isEditableTarget(document.activeElement)) inputRef.current?.focus();
  });
  useEffect(() => {
    // When a call ends or a message request is accepted, its buttons disappear. If one of them had the focus,
    // move it to the text field.
    const areButtonsGone = !hasCall && !isRequest;
    if (areButtonsGone && document.activeElement === document.body) inputRef.current?.focus();
  }, [hasCall, isRequest]);
  if (!canWrite && !isBlocked) return null;

  const sendVoiceMessage = async (recording: Blob) => {
    closeNote(conversationKey);
    // Show the text field at once, because the user may go on writing while the voice note is being saved.
    setIsRecording(false);
    if (await finishBeforeClosing(sendVoiceNote(conversationKey, recording))) {
      onSaved(conversationKey);
      return;
    }
    keepNote(conversationKey, Promise.resolve(recording));
    // If the user is writing by now, leave them the text field. The button for recording shows the note again.
    if (!getDraftForConversation(conversationKey)) setIsRecording(true);
  };
  return (
    <div className={styles.box}>
      <VessaQuotedMessageComposition />
      {(link.preview || link.isLoading) && (
        <StagedLinkPreview
          preview={link.preview}
          onClose={() => {
            link.close();
            inputRef.current?.focus();
          }}
        />
      )}
      {staged.length > 0 && (
        <StagedAttachmentList
          conversationKey={conversationKey}
          attachments={staged}
          onAddAttachment={() => attaching.pickFiles()}
        />
      )}
      {isRecording ? (
        <VessaRecording
          conversationKey={conversationKey}
          sendVoiceMessage={sendVoiceMessage}
          onExitVoiceNoteView={() => {
            closeNote(conversationKey);
            setIsRecording(false);
          }}
        />
      ) : (
        <ComposerRow
          conversationKey={conversationKey}
          text={text.trim()}
          inputRef={inputRef}
          attaching={attaching}
          onSend={() =>
            sendFromComposer({ conversationId: conversationKey, preview: link.preview, onSaved })
          }
          onRecord={() => {
            if (!canAttach()) return;
            if (window.getMediaPermissions()) setIsRecording(true);
            else ToastUtils.pushAudioPermissionNeeded();
          }}
        />
      )}
      {isBlocked && <BlockedOverlayOnCompositionBox conversationKey={conversationKey} />}
    </div>
  );
}

/** Returns true if the user has reached the focused element by keyboard, or is typing in it. */
function isUsingKeyboard(): boolean {
  const focused = document.activeElement;
  // The emoji panel's search field is in a shadow root.
  return (focused?.shadowRoot?.activeElement ?? focused)?.matches(':focus-visible') ?? false;
}

/** Covers the composer of a blocked contact. A click anywhere offers to unblock. */
function BlockedOverlayOnCompositionBox({ conversationKey }: { conversationKey: string }) {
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
