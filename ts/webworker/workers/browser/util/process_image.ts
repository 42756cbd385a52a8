const LONGEST_SIDE = 1600;
const QUALITY = 0.85;

/**
 * Prepares the photo of a status: shrinks it if it is large, and encodes it as JPEG. This runs in a worker,
 * because it takes 0.1 s for a large photo.
 */
export async function processImage(file: Blob) {
  const bitmap = await createImageBitmap(file);
  const scale = Math.min(1, LONGEST_SIDE / Math.max(bitmap.width, bitmap.height));
  const [width, height] = [bitmap.width, bitmap.height].map(side => Math.round(side * scale));
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('encode failed');
  context.imageSmoothingQuality = 'high';
  context.drawImage(bitmap, 0, 0, width, height);
  bitmap.close();
  const contentType = 'image/jpeg';
  const blob = await canvas.convertToBlob({ type: contentType, quality: QUALITY });
  if (blob.size === 0) throw new Error('encode failed');
  return { bytes: new Uint8Array(await blob.arrayBuffer()), width, height, contentType };
}
