/*
 * Shows GIF search results in two columns, or a spinner in their place while the caller is busy.
 * Each item downloads its own preview clip when it mounts and turns from a spinner into a playing
 * video, or into a retry button if the download fails. A click on a loaded item hands its `Gif` to
 * `onChoose`.
 */
import { useEffect, useState } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { focusVisibleOverPicture } from '../../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { VessaSpinner } from '../../../../ui/loading/VessaSpinner';
import { useObjectUrl } from '../../../common/hooks/use_object_url';
import { fetchGifBuffer, type Gif } from './fetch_gifs';
import styles from './gifs.module.css';

interface GifGridProps {
  gifs: Gif[];
  isBusy: boolean;
  onChoose: (gif: Gif) => void;
}

export function GifGrid({ gifs, isBusy, onChoose }: GifGridProps) {
  if (isBusy) {
    return (
      <div className={styles.busy}>
        <VessaSpinner $loading />
      </div>
    );
  }
  return (
    <div className={styles.grid}>
      {dealOut(gifs).map((column, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: there are always two columns
        <div key={index} className={styles.column}>
          {column.map(gif => (
            <GifItem key={gif.id} gif={gif} onChoose={() => onChoose(gif)} />
          ))}
        </div>
      ))}
    </div>
  );
}

/** Distributes the GIFs over two columns of about the same height. */
function dealOut(gifs: Gif[]): [Gif[], Gif[]] {
  const columns: [Gif[], Gif[]] = [[], []];
  const heights = [0, 0];
  for (const gif of gifs) {
    // On a tie the left column wins, so the first GIF goes there. Height is counted relative to
    // width: previews of 200×100, 100×100 and 100×50 add 0.5 left, 1 right, then 0.5 left, since
    // 0.5 <= 1.
    const shorter = heights[0] <= heights[1] ? 0 : 1;
    columns[shorter].push(gif);
    heights[shorter] += gif.previewHeight / gif.previewWidth;
  }
  return columns;
}

function GifItem({ gif, onChoose }: { gif: Gif; onChoose: () => void }) {
  const { previewUrl, previewWidth, previewHeight } = gif;
  // `undefined` means still loading, `null` means failed, and bytes mean loaded. The label, the
  // disabled state and the click action below depend on telling the first two apart.
  const [film, setFilm] = useState<Uint8Array | null>();
  const [attempt, setAttempt] = useState(1);
  const url = useObjectUrl(film ?? undefined, 'video/mp4');
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt fetches again
  useEffect(() => {
    // Set by the cleanup on unmount and before the next attempt or URL, so a late answer cannot
    // overwrite newer state.
    let isGone = false;
    setFilm(undefined);
    void fetchGifBuffer(previewUrl, 'video/mp4').then(bytes => {
      if (!isGone) setFilm(bytes);
    });
    return () => {
      isGone = true;
    };
  }, [previewUrl, attempt]);
  return (
    <button
      type="button"
      className={`${styles.item} ${focusVisibleOverPicture}`}
      style={{ aspectRatio: previewWidth / previewHeight }}
      aria-label={film === null ? tr('retry') : 'GIF'}
      disabled={film === undefined}
      onClick={film === null ? () => setAttempt(attempt + 1) : onChoose}
    >
      {url && <video src={url} autoPlay loop muted playsInline />}
      {film === undefined && <VessaSpinner $loading />}
      {film === null && <LucideIcon unicode={LUCIDE_ICONS_UNICODE.REFRESH_CW} iconSize="medium" />}
    </button>
  );
}
