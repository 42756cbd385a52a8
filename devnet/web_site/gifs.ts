/** The answers of a GIF provider. All its GIFs have the same content in different sizes. */
import { GIF, MP4 } from './clips';

const ENDPOINT = /^\/v1\/gifs\/(trending|search)$/;
const COUNT = 20;

interface GifAnswer {
  status?: number;
  body: string | Uint8Array;
  headers: { 'Content-Type': string };
}

export function answerAsGifProvider({
  origin,
  pathname,
  searchParams,
}: URL): GifAnswer | undefined {
  if (pathname.endsWith('.gif')) return { body: GIF, headers: { 'Content-Type': 'image/gif' } };
  if (pathname.endsWith('.mp4')) return { body: MP4, headers: { 'Content-Type': 'video/mp4' } };
  const endpoint = ENDPOINT.exec(pathname)?.[1];
  if (!endpoint) return undefined;
  const term = endpoint === 'search' ? (searchParams.get('q') ?? '') : endpoint;
  const data = Array.from({ length: COUNT }, (_, index) => describeGif(origin, term, index));
  return { body: JSON.stringify({ data }), headers: { 'Content-Type': 'application/json' } };
}

/** Describes a GIF in the provider's format, in which all numbers are texts. */
function describeGif(origin: string, term: string, index: number) {
  const id = `${term}-${index}`;
  const address = `${origin}/gifs/${encodeURIComponent(id)}`;
  const [width, height] = ['200', String(100 + 20 * (index % 6))];
  const file = { url: `${address}.gif`, size: String(GIF.length), width, height };
  return {
    id,
    images: {
      downsized_large: file,
      downsized: file,
      preview: { mp4: `${address}.mp4`, mp4_size: String(MP4.length), width, height },
    },
  };
}
