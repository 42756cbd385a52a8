/*
 * Turns the `<svg>` in or at an element into PNG bytes and passes them to the main process under a
 * file name. `drawPng` loads the serialised markup as an image, draws it on an off-screen canvas
 * and encodes that. A missing element or `<svg>` is only logged, while a failure in drawing or
 * saving rejects the promise for the caller.
 */
import type { RefObject } from 'react';
import { getMainProcess } from '../../shared/main_process';
import { log } from '../../util/logger';

const USUAL_SIDE = 1000;

/**
 * Saves a QR code as an image file. Reads the element before the first `await`, because the element may be
 * removed from the page after that.
 */
export async function saveQRCodeAsPng(
  element: RefObject<Element | null>,
  fileName = 'qr-code.png',
): Promise<void> {
  if (!element.current) {
    log.warn('saveQRCodeAsPng: ref is not attached to a DOM element');
    return;
  }
  const svg = element.current.matches('svg')
    ? element.current
    : element.current.querySelector('svg');
  if (!svg) {
    log.warn('saveQRCodeAsPng: no <svg> found');
    return;
  }
  // An absent, zero or non-numeric attribute, such as `100%`, gives 0 or NaN and so falls back to
  // 1000.
  const width = Number(svg.getAttribute('width')) || USUAL_SIDE;
  const height = Number(svg.getAttribute('height')) || USUAL_SIDE;
  const png = await drawPng(new XMLSerializer().serializeToString(svg), width, height);
  await getMainProcess().call('save-file', fileName, new Uint8Array(await png.arrayBuffer()));
}

async function drawPng(svg: string, width: number, height: number): Promise<Blob> {
  const url = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml;charset=utf-8' }));
  try {
    const image = new Image();
    image.src = url;
    // Drawing before the image is decoded could leave the canvas blank.
    await image.decode();
    const canvas = new OffscreenCanvas(width, height);
    const context = canvas.getContext('2d');
    if (!context) throw new Error('saveQRCodeAsPng: could not get 2d canvas context');
    context.drawImage(image, 0, 0, width, height);
    return await canvas.convertToBlob({ type: 'image/png' });
  } finally {
    // The URL keeps the blob in memory until it is revoked, so this runs after errors too.
    URL.revokeObjectURL(url);
  }
}
