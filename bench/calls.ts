/** Measures the processor time of a video call, compared with two bare WebRTC connections in one page. */
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { button, startCallers } from '../tests/callers';
import startDisplay from '../tests/display';
import type { Row } from './row';

const MEASURED_MS = 10_000;
/** How long to wait before measuring. By then, the browser sends the video in full resolution. */
const SETTLED_MS = 5000;

export async function benchCalls(): Promise<Row[]> {
  const stopDisplay = await startDisplay();
  const { amaka, bisi, stop } = await startCallers();
  try {
    await button(amaka, 'Video call').click();
    await button(bisi, 'Accept').press('Enter');
    await button(bisi, 'Video').click();
    await button(amaka, 'Full screen').waitFor();
    await setTimeout(SETTLED_MS);
    const ours = await measureProcessorTime(amaka.page);
    await button(amaka, 'End call').click();
    await amaka.page.evaluate(connectWithinPage);
    await setTimeout(SETTLED_MS);
    const reference = await measureProcessorTime(amaka.page);
    return [
      {
        what: 'processor time of the page during 10 s of a 720p call',
        ours: `${ours} ms`,
        beside: `${reference} ms for two connections within a page`,
        ratio: ours / reference,
        aim: 1.2,
      },
    ];
  } finally {
    await stop();
    stopDisplay();
  }
}

/** Returns the processor time of all the page's threads, in milliseconds. */
async function measureProcessorTime(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const read = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'ProcessTime')!.value * 1000;
  };
  const before = await read();
  await setTimeout(MEASURED_MS);
  const after = await read();
  await session.detach();
  return Math.round(after - before);
}

/**
 * The baseline: connects one page with itself. One connection sends a video and the other shows it, so the
 * page does as much as one side of a call.
 */
async function connectWithinPage(): Promise<void> {
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: true,
    video: { width: 1280, height: 720 },
  });
  const [here, there] = [new RTCPeerConnection(), new RTCPeerConnection()];
  here.onicecandidate = ({ candidate }) => candidate && there.addIceCandidate(candidate);
  there.onicecandidate = ({ candidate }) => candidate && here.addIceCandidate(candidate);
  const show = (picture: MediaStream) => {
    const video = document.createElement('video');
    Object.assign(video, { srcObject: picture, autoplay: true, muted: true });
    video.style.cssText = 'position: fixed; inset: 0; width: 50%; z-index: 1000';
    document.body.append(video);
  };
  there.ontrack = ({ track }) => show(new MediaStream([track]));
  show(stream);
  for (const track of stream.getTracks()) here.addTrack(track, stream);
  await here.setLocalDescription();
  await there.setRemoteDescription(here.localDescription!);
  await there.setLocalDescription();
  await here.setRemoteDescription(there.localDescription!);
}
