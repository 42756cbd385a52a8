import { createEncoder } from 'wasm-media-encoders';
import encoderUrl from 'wasm-media-encoders/wasm/mp3?url';
import { MIME } from '../../../../messaging/attachments/content_types';

/** In kilobits a second. */
const BITRATE = 128;

/** In pieces of a hundredth of a second: more than the longest note has. */
const LONGEST_WAIT = 60_000;
/** For what was said before the recording was ended, and still waits then. */
const CATCH_UP_MS = 1000;

/** Gives the sounds of a track as they come. Only Chromium has it, and we bring that. */
declare class MediaStreamTrackProcessor {
  constructor(options: { track: MediaStreamTrack; maxBufferSize: number });
  readable: ReadableStream<AudioData>;
}

/** Records until the signal, or until the microphone is gone. Fails when there is none. */
export async function recordMp3(stopping: AbortSignal): Promise<Blob> {
  const [microphone, encoder] = await Promise.all([openMicrophone(stopping), loadEncoder()]);
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  for await (const sound of microphone) {
    if (pieces.length === 0) {
      encoder.configure({ sampleRate: sound.sampleRate, channels: 1, bitrate: BITRATE });
    }
    const samples = new Float32Array(sound.numberOfFrames);
    sound.copyTo(samples, { planeIndex: 0, format: 'f32-planar' });
    sound.close();
    // the encoder writes the next piece into the same memory
    pieces.push(encoder.encode([samples]).slice());
  }
  if (pieces.length > 0) pieces.push(encoder.finalize().slice());
  return new Blob(pieces, { type: MIME.AUDIO_MP3 });
}

async function openMicrophone(stopping: AbortSignal): Promise<AsyncGenerator<AudioData>> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  const [track] = stream.getAudioTracks();
  const openedAt = performance.now();
  let wantedMs = Number.POSITIVE_INFINITY;
  const stop = () => {
    wantedMs = performance.now() - openedAt;
    // a microphone may also give less than it should
    setTimeout(() => track.stop(), CATCH_UP_MS);
  };
  // the recorder may have been closed before the microphone was open
  if (stopping.aborted) track.stop();
  stopping.addEventListener('abort', stop);
  // what is said while the page is busy waits, and nothing of it is dropped
  const { readable } = new MediaStreamTrackProcessor({ track, maxBufferSize: LONGEST_WAIT });
  return readSounds(readable.getReader());

  async function* readSounds(sounds: ReadableStreamDefaultReader<AudioData>) {
    let readMs = 0;
    for (let next = await sounds.read(); !next.done; next = await sounds.read()) {
      readMs += next.value.duration / 1000;
      yield next.value;
      // with the track goes what still waits
      if (readMs >= wantedMs) track.stop();
    }
  }
}

async function loadEncoder() {
  const response = await fetch(encoderUrl);
  return createEncoder('audio/mpeg', await response.arrayBuffer());
}
