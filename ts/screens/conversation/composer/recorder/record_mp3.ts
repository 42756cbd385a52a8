import { createEncoder } from 'wasm-media-encoders';
import encoderUrl from 'wasm-media-encoders/wasm/mp3?url';
import { MIME } from '../../../../messaging/attachments/content_types';

/** In kilobits per second. */
const BITRATE = 128;

/**
 * The size of the buffer, in chunks of 10 ms. It can hold the longest voice note, so that no sound is lost
 * while the page is busy.
 */
const MAX_BUFFERED_CHUNKS = 60_000;
/** The time limit for reading the rest of the buffered sound after the recording was stopped. */
const CATCH_UP_MS = 1000;

/** Streams the sound of a track. Chromium has this class, but TypeScript has no types for it. */
declare class MediaStreamTrackProcessor {
  constructor(options: { track: MediaStreamTrack; maxBufferSize: number });
  readable: ReadableStream<AudioData>;
}

/** Records until the signal is aborted or the microphone is unplugged. Rejects if there is no microphone. */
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
    // Copy the bytes, because the encoder reuses its memory for the next piece.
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
    // Normally `readSounds` stops the track when it has read all sound up to this moment. This timer stops
    // the track if less sound arrives than expected.
    setTimeout(() => track.stop(), CATCH_UP_MS);
  };
  // Turn the microphone off if the recorder was closed while the microphone was still starting.
  if (stopping.aborted) track.stop();
  stopping.addEventListener('abort', stop);
  const { readable } = new MediaStreamTrackProcessor({ track, maxBufferSize: MAX_BUFFERED_CHUNKS });
  return readSounds(readable.getReader());

  async function* readSounds(sounds: ReadableStreamDefaultReader<AudioData>) {
    let readMs = 0;
    for (let next = await sounds.read(); !next.done; next = await sounds.read()) {
      readMs += next.value.duration / 1000;
      yield next.value;
      // Stop the track only after reading everything up to the end of the recording: stopping drops what is
      // still buffered.
      if (readMs >= wantedMs) track.stop();
    }
  }
}

async function loadEncoder() {
  const response = await fetch(encoderUrl);
  return createEncoder('audio/mpeg', await response.arrayBuffer());
}
