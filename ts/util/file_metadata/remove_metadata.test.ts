/*
 * Plants one marker text in pictures and videos, removes their metadata and searches the result
 * for that text. `takePhoto` puts it into Exif and XMP data, and the helpers after it splice it
 * into places that the picture library does not fill. Pictures are also decoded before and after,
 * so a lost colour profile, orientation or frame fails too. Raw pictures are checked by their
 * remaining tags.
 */
import sharp, { type Sharp } from 'sharp';
import { expect, test } from 'vitest';
import { MP4 } from '../../../devnet/web_site/clips';
import { removeMetadata } from './remove_metadata';

const SECRET = 'Lagos6.45N';
const XMP = `<x:xmpmeta xmlns:x="adobe:ns:meta/"><a>${SECRET}</a></x:xmpmeta>`;

const takePhoto = (frames = 1): Sharp => {
  const [width, height] = [40, 30];
  // The values repeat after 251 bytes, which does not fit a row of 40 * 3 = 120, so neighbouring
  // rows differ.
  const pixels = Uint8Array.from(
    { length: width * height * frames * 3 },
    (_, index) => index % 251,
  );
  // Frames are stacked: 3 frames of height 30 make one image 90 high, which `pageHeight` divides
  // again.
  const raw = { width, height: height * frames, channels: 3, pageHeight: height } as const;
  const tags = { Make: SECRET, ImageDescription: SECRET };
  return sharp(pixels, { raw: frames > 1 ? raw : { width, height, channels: 3 } })
    .withMetadata({ orientation: 6 })
    .withExifMerge({ IFD0: tags, IFD3: { GPSLatitudeRef: 'N', GPSMapDatum: SECRET } })
    .withXmp(XMP)
    .withIccProfile('p3');
};

const box = (name: string, content: Uint8Array | string) => {
  const size = Buffer.alloc(4);
  // The size counts its own four bytes and the name: 10 bytes of content give 18.
  size.writeUInt32BE(Buffer.from(content as string).length + 8);
  return Buffer.concat([size, Buffer.from(name), Buffer.from(content as string)]);
};
const insert = (file: Uint8Array, position: number, ...added: (Uint8Array | string)[]) =>
  Buffer.concat([
    file.subarray(0, position),
    ...added.map(part => Buffer.from(part as string)),
    file.subarray(position),
  ]);

/** Adds the metadata that a camera writes to a TIFF file, because our library cannot write it. */
const addCameraData = (file: Buffer): Buffer => {
  const list = file.readUInt32LE(4);
  const entries = Array.from({ length: file.readUInt16LE(list) }, (_, index) =>
    file.subarray(list + 2 + index * 12, list + 14 + index * 12),
  );
  const parts = [file];
  // Returns where the part will begin in the joined file: the length of all parts before it.
  // Contents are therefore added before the list that refers to them.
  const add = (part: Buffer): number => {
    const position = parts.reduce((length, { length: more }) => length + more, 0);
    parts.push(part);
    return position;
  };
  const makeEntry = (tag: number, type: number, length: number, place: number) => {
    const entry = Buffer.alloc(12);
    entry.writeUInt16LE(tag);
    entry.writeUInt16LE(type, 2);
    entry.writeUInt32LE(length, 4);
    entry.writeUInt32LE(place, 8);
    return entry;
  };
  const text = Buffer.from(`${SECRET}\0`);
  // Type 2 is text. Its 11 bytes do not fit into the entry's last four, so the entry stores a
  // position.
  const addSecret = (tag: number) => makeEntry(tag, 2, text.length, add(text));
  // The four zero bytes at the end say that no further list follows.
  const addList = (content: Buffer[]) =>
    add(Buffer.concat([Buffer.from([content.length, 0]), ...content, Buffer.alloc(4)]));
  const newEntries = [
    addSecret(271),
    makeEntry(34665, 4, 1, addList([addSecret(42033)])),
    makeEntry(34853, 4, 1, addList([addSecret(18)])),
  ];
  // TIFF wants entries in ascending order of their tags.
  const all = [...entries, ...newEntries].sort((a, b) => a.readUInt16LE() - b.readUInt16LE());
  const newList = addList(all);
  const whole = Buffer.concat(parts);
  // Makes the header point to the new list. The old one stays unused, and the copied entries
  // remain valid because their contents have not moved.
  whole.writeUInt32LE(newList, 4);
  return whole;
};

test.each<[string, () => Promise<Buffer>]>([
  [
    'JPEG',
    async () => {
      // A progressive picture has several scans, so cleaning must go on after the first one.
      const photo = await takePhoto().jpeg({ progressive: true }).toBuffer();
      const comment = Buffer.concat([
        Buffer.from([0xff, 0xfe, 0, SECRET.length + 2]),
        Buffer.from(SECRET),
      ]);
      return Buffer.concat([insert(photo, 2, comment), Buffer.from(SECRET)]);
    },
  ],
  ['PNG', () => takePhoto().png().toBuffer()],
  ['WebP', () => takePhoto().webp().toBuffer()],
  ['animated WebP', () => takePhoto(3).webp({ loop: 4 }).toBuffer()],
  ['TIFF', async () => addCameraData(await takePhoto().tiff().toBuffer())],
  ['AVIF', () => takePhoto().avif().toBuffer()],
  [
    'animated GIF',
    async () => {
      const film = await takePhoto(3).gif({ loop: 4 }).toBuffer();
      const comment = Buffer.concat([
        Buffer.from([0x21, 0xfe, SECRET.length]),
        Buffer.from(`${SECRET}\0`),
      ]);
      // Puts the comment before the first graphic control block, between complete blocks.
      return insert(film, film.indexOf('\x21\xf9', 0, 'latin1'), comment);
    },
  ],
])(
  "removes the location and the camera's name from a %s without changing the picture",
  async (_name, make) => {
    const photo = await make();
    // Without this check, a photo that never contained the text would pass the next one.
    expect(photo.includes(SECRET)).toBe(true);
    const clean = Buffer.from(removeMetadata(photo));
    expect(clean.includes(SECRET)).toBe(false);

    const describe = async (file: Buffer) => {
      const { format, orientation, icc, pages, loop, width, height } = await sharp(file).metadata();
      const pixels = await sharp(file, { animated: true }).raw().toBuffer();
      return { format, orientation, icc, pages, loop, width, height, pixels };
    };
    expect(await describe(clean)).toEqual(await describe(photo));
    // Cleaning a clean file must change nothing.
    expect(removeMetadata(clean)).toEqual(new Uint8Array(clean));
    // Files that are cut off anywhere must not cause an error.
    for (let end = 0; end < photo.length; end += 7) removeMetadata(photo.subarray(0, end));
  },
);

test("keeps the camera's name in raw pictures, because programs need it to decode them", async () => {
  const photo = addCameraData(await takePhoto().tiff().toBuffer());
  const list = photo.readUInt32LE(4);
  const canon = Buffer.from(photo);
  // `cleanTiff` recognises this kind of raw picture by these two letters at byte 8.
  canon.write('CR', 8, 'latin1');
  // Change the colour tag of this copy to "camera sensor", which marks a raw picture.
  const pentax = Buffer.from(photo);
  const entries = Array.from({ length: photo.readUInt16LE(list) }, (_, i) => list + 2 + i * 12);
  const colours = entries.find(entry => photo.readUInt16LE(entry) === 262)!;
  // A short value is stored in the entry itself, from its byte 8.
  pentax.writeUInt16LE(32803, colours + 8);
  for (const raw of [canon, pentax]) {
    const clean = Buffer.from(removeMetadata(raw));
    // The list is edited in place, so `list` is still its position after cleaning.
    const tags = Array.from({ length: clean.readUInt16LE(list) }, (_, i) =>
      clean.readUInt16LE(list + 2 + i * 12),
    );
    expect(tags).toEqual(expect.arrayContaining([271, 34665]));
    expect(tags).not.toContain(34853);
  }
});

test('erases where a video was recorded, also in a moving photo, and keeps the length of the file', () => {
  // The text is in three places: behind the 16 bytes of an id, in the film's own data and in a
  // second film nested in a box.
  const film = Buffer.concat([
    MP4,
    box('uuid', `0123456789abcdef${SECRET}`),
    box('moov', box('udta', SECRET)),
    box('mpvd', Buffer.concat([MP4, box('moov', box('udta', SECRET))])),
  ]);
  const clean = Buffer.from(removeMetadata(film));
  expect(clean.includes(SECRET)).toBe(false);
  expect(clean.length).toBe(film.length);
});

test('returns files of other formats unchanged', () => {
  const text = new TextEncoder().encode('RIFFraff');
  // The text starts like WebP but lacks the second mark. `toBe` demands the same object, not a
  // copy.
  expect(removeMetadata(text)).toBe(text);
});
