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
/**
 * When a recording stops, the rest of its sound is still read from the buffer. If more than this many checks
 * in a row find no new sound, the microphone is turned off.
 */
const MOST_SILENT_CHECKS = 5;
const CHECK_INTERVAL_MS = 200;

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
  let silentChecks = 0;
  const stop = () => {
    // `readSounds` stops the track when it has read all sound up to this moment.
    wantedMs = performance.now() - openedAt;
    const timer = setInterval(() => {
      silentChecks++;
      if (silentChecks > MOST_SILENT_CHECKS) track.stop();
      if (track.readyState === 'ended') clearInterval(timer);
    }, CHECK_INTERVAL_MS);
  };
  // Turn the microphone off if the recorder was closed while the microphone was still starting.
  if (stopping.aborted) track.stop();
  stopping.addEventListener('abort', stop);
  const { readable } = new MediaStreamTrackProcessor({ track, maxBufferSize: MAX_BUFFERED_CHUNKS });
  return readSounds(readable.getReader());

  async function* readSounds(sounds: ReadableStreamDefaultReader<AudioData>) {
    let startsAt: number | undefined;
    for (let next = await sounds.read(); !next.done; next = await sounds.read()) {
      silentChecks = 0;
      const { timestamp, duration } = next.value;
      startsAt ??= timestamp;
      yield next.value;
      // Stop the track only after reading everything up to the end of the recording: stopping drops what is
      // still buffered.
      if ((timestamp + duration - startsAt) / 1000 >= wantedMs) track.stop();
    }
  }
}

async function loadEncoder() {
  const response = await fetch(encoderUrl);
  return createEncoder('audio/mpeg', await response.arrayBuffer());
}
