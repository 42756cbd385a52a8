/*
 * Renders the gallery and the document rows with made-up items, so that their look can be checked
 * without a real conversation. The thumbnails are drawn after the first render and then fill the
 * grid; until then it holds just the SVG item. The Provider supplies the store that the cells use
 * for their hooks.
 */
import { useEffect, useState } from 'react';
import { Provider } from 'react-redux';
import type { LightboxMediaItem } from '../../../../../shared/dialogs';
import { createStore } from '../../../../../store/store';
import { DocumentListItem } from '../DocumentListItem';
import { MediaGallery } from '../MediaGallery';

const SIDE = 200;
/**
 * The index of the thumbnail that is presented as a video. It must be one of the indexes drawn
 * below, 0 to 4.
 */
const VIDEO = 3;
const DAY = 24 * 3600 * 1000;

const store = createStore();

/** Pictures and a video, files with long and short names, and the gallery of a chat without any files. */
export default function MediaGallerySection() {
  const [thumbnails, setThumbnails] = useState<string[]>([]);
  useEffect(() => {
    // Promise.all keeps the order of its input, so thumbnail 3 is at index 3, where VIDEO expects
    // it.
    void Promise.all([0, 1, 2, 3, 4].map(drawThumbnail)).then(setThumbnails);
  }, []);
  // The fields after the spread replace those of describe, which sets a generic content type and
  // no thumbnail.
  const media = thumbnails.map((thumbnailObjectUrl, index) => ({
    ...describe(index, `${index}.png`),
    thumbnailObjectUrl,
    contentType: index === VIDEO ? 'video/webm' : 'image/png',
  }));
  // The second name has 76 characters, six times 12 plus the extension, which shows how a row
  // copes with a long name.
  const documents = ['plan.pdf', `${'a long name '.repeat(6)}.txt`].map((name, index) =>
    describe(index, name),
  );
  return (
    <Provider store={store}>
      <div style={{ display: 'flex', gap: 20, height: 360 }}>
        <MediaGallery media={[...media, describe(9, 'drawing.svg')]} documents={documents} />
        <MediaGallery media={[]} documents={[]} />
      </div>
      {documents.map(item => (
        <DocumentListItem key={item.messageId} mediaItem={item} />
      ))}
    </Provider>
  );
}

/**
 * Makes an item whose values follow from its index: index 1 is one day later than index 0 and has
 * a size of 2468. The cast is needed because the attachment has just the two fields given here.
 */
function describe(index: number, fileName: string): LightboxMediaItem {
  return {
    index,
    messageId: String(index),
    messageSender: '',
    messageTimestamp: Date.UTC(2026, 4, 9) + index * DAY,
    contentType: 'application/octet-stream',
    attachment: { fileName, size: 1234 * (index + 1) } as LightboxMediaItem['attachment'],
  };
}

async function drawThumbnail(index: number): Promise<string> {
  const canvas = new OffscreenCanvas(SIDE, SIDE);
  const context = canvas.getContext('2d')!;
  // Each index gets its own hue: 0, 70, 140, 210 and 280 degrees.
  context.fillStyle = `hsl(${index * 70}, 50%, 60%)`;
  context.fillRect(0, 0, SIDE, SIDE);
  return URL.createObjectURL(await canvas.convertToBlob());
}
