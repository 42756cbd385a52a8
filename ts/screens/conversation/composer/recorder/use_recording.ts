import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { tStripped } from '../../../../localization/locale_tools';
import { ToastUtils } from '../../../../shared/notices';
import { CONVERSATION } from '../../../../util/constants';
import { log } from '../../../../util/logger';
import { recordMp3 } from './record_mp3';

const TICK_MS = 500;

/** Records while its component is there, and at most as long as a voice note may be. */
export function useRecording(onFailure: () => void) {
  const [recording, setRecording] = useState<Blob>();
  const [seconds, setSeconds] = useState(0);
  const stopping = useRef(new AbortController());
  const fail = useEffectEvent((error: unknown) => {
    log.error('nothing can be recorded:', error);
    ToastUtils.pushToastError('audioUnableToRecord', tStripped('audioUnableToRecord'));
    onFailure();
  });

  useEffect(() => {
    const closing = new AbortController();
    stopping.current = closing;
    let isClosed = false;
    recordMp3(closing.signal).then(
      blob => isClosed || setRecording(blob),
      error => isClosed || fail(error),
    );
    return () => {
      isClosed = true;
      closing.abort();
    };
  }, []);

  useEffect(() => {
    if (recording) return undefined;
    const start = Date.now();
    const timer = setInterval(() => {
      const passed = (Date.now() - start) / 1000;
      setSeconds(passed);
      if (passed >= CONVERSATION.MAX_VOICE_MESSAGE_DURATION) stopping.current.abort();
    }, TICK_MS);
    return () => clearInterval(timer);
  }, [recording]);
  return { recording, seconds, stop: () => stopping.current.abort() };
}
