import { createEncoder } from 'wasm-media-encoders';
import encoderUrl from 'wasm-media-encoders/wasm/mp3?url';
import { MIME } from '../../../../messaging/attachments/content_types';

/** In kilobits a second. */
const BITRATE = 128;

/** Gives the sounds of a track as they come. Only Chromium has it, and we bring that. */
declare class MediaStreamTrackProcessor {
  constructor(options: { track: MediaStreamTrack });
  readable: ReadableStream<AudioData>;
}

/** Records until the signal, or until the microphone is gone. Fails when there is none. */
export async function recordMp3(stopping: AbortSignal): Promise<Blob> {
  const response = await fetch(encoderUrl);
  const encoder = await createEncoder('audio/mpeg', await response.arrayBuffer());
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  const [track] = stream.getAudioTracks();
  const stop = () => track.stop();
  // the recorder may have been closed before the microphone was open
  if (stopping.aborted) stop();
  stopping.addEventListener('abort', stop);

  const pieces: Uint8Array<ArrayBuffer>[] = [];
  for await (const sound of readSounds(track)) {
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

async function* readSounds(track: MediaStreamTrack): AsyncGenerator<AudioData> {
  const reader = new MediaStreamTrackProcessor({ track }).readable.getReader();
  for (let next = await reader.read(); !next.done; next = await reader.read()) yield next.value;
}
