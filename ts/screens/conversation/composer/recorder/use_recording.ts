import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { tStripped } from '../../../../localization/locale_tools';
import { listen } from '../../../../shared/events';
import { ToastUtils } from '../../../../shared/notices';
import { CONVERSATION } from '../../../../util/constants';
import { log } from '../../../../util/logger';
import { silenceOthers } from '../../media/one_sound';
import { getOpenNote, keepNote } from './open_notes';
import { recordMp3 } from './record_mp3';

const TICK_MS = 500;
const CALL_STARTS = ['startingCallWith', 'answerCall'];

/**
 * Records a voice note until the user stops it, opens another chat or hides the window, a call begins, or the
 * maximum length is reached. If the chat already has an unsent voice note, returns that one instead.
 */
export function useRecording(conversationKey: string, onFailure: () => void) {
  const [recording, setRecording] = useState<Blob>();
  const [seconds, setSeconds] = useState(0);
  const stopping = useRef(new AbortController());
  const fail = useEffectEvent((error: unknown) => {
    log.error('recording a voice note failed:', error);
    ToastUtils.pushToastError('audioUnableToRecord', tStripped('audioUnableToRecord'));
    onFailure();
  });

  const endEmptyNote = useEffectEvent(() => onFailure());

  useEffect(() => {
    const closing = new AbortController();
    stopping.current = closing;
    let isClosed = false;
    const known = getOpenNote(conversationKey);
    if (!known) silenceOthers();
    const note = known ?? recordMp3(closing.signal);
    keepNote(conversationKey, note);
    // The user has returned to this chat by a click in the chat list. Take the focus from the list, so that
    // Enter sends the voice note.
    if (known && document.activeElement instanceof HTMLElement) document.activeElement.blur();
    note.then(
      blob => {
        if (isClosed) return;
        if (known && blob.size === 0) endEmptyNote();
        else setRecording(blob);
      },
      error => isClosed || fail(error),
    );
    // Stop when a call starts: the voice note must not contain what is said in the call.
    const stopListening = [
      listen('callChanged', ({ change }) => {
        if (CALL_STARTS.includes(change)) closing.abort();
      }),
      listen('windowHidden', () => closing.abort()),
      // The composer of a blocked contact is covered, so the user couldn't stop the recording.
      listen('contactBlocked', id => {
        if (id === conversationKey) closing.abort();
      }),
    ];
    return () => {
      for (const stop of stopListening) stop();
      isClosed = true;
      closing.abort();
    };
  }, [conversationKey]);

  useEffect(() => {
    if (recording) return undefined;
    const start = performance.now();
    const timer = setInterval(() => {
      const passed = (performance.now() - start) / 1000;
      setSeconds(passed);
      if (passed >= CONVERSATION.MAX_VOICE_MESSAGE_DURATION) stopping.current.abort();
    }, TICK_MS);
    return () => clearInterval(timer);
  }, [recording]);
  return { recording, seconds, stop: () => stopping.current.abort() };
}
