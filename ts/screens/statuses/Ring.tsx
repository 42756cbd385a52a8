/*
 * Draws the round picture at the start of a row in the status list. With a post it shows a small
 * version of the photo or the first characters of the text on its background; without one it shows
 * the author's initial on a gradient. The whole picture is hidden from screen readers, because the
 * row beside it names the author.
 */
import { useState } from 'react';
import type { StatusRow } from '../../messaging/statuses/store';
import { avatarGradient, avatarInitial } from '../../ui/look/avatar_colors';
import { cutAfterCharacters } from '../../util/string';
import { Picture } from '../common/Picture';
import styles from './pane.module.css';
import { MAX_PIXELS } from './photo_limits';
import { getBackgroundColor } from './text_status/text_style';
import { useFileUrl } from './use_file_url';

/**
 * In CSS pixels. Also exported for the avatar that takes the ring's place while we have no status
 * of our own.
 */
export const RING_SIZE = 56;

const THUMB_CHARACTERS = 18;

interface RingProps {
  post?: StatusRow;
  /** The author's name. Its initial is shown if there is no status. */
  name: string;
  /** Set if there are statuses that we have not seen. */
  isFresh?: boolean;
}

/** A small picture of a status. */
export function Ring({ post, name, isFresh = false }: RingProps) {
  return (
    <span
      aria-hidden
      className={styles.ring}
      style={{ width: RING_SIZE, height: RING_SIZE }}
      data-fresh={isFresh}
    >
      {post ? (
        <Thumb post={post} />
      ) : (
        <span className={styles.initial} style={{ background: avatarGradient(name) }}>
          {avatarInitial(name)}
        </span>
      )}
    </span>
  );
}

function Thumb({ post }: { post: StatusRow }) {
  const { kind, text } = post;
  // Any other kind is drawn as text. A missing text gives an empty thumb with the background for
  // {}.
  if (kind === 'image') return <PhotoThumb post={post} />;
  return (
    <span className={styles.thumb} style={{ background: getBackgroundColor(text ?? {}) }}>
      {cutAfterCharacters(text?.text ?? '', THUMB_CHARACTERS)}
    </span>
  );
}

function PhotoThumb({ post }: { post: StatusRow }) {
  const url = useFileUrl(post);
  // Keeps the URL that failed and not just a flag: if "a" fails, "a" is hidden, but a later URL
  // "b" differs from it and is tried without a reset.
  const [brokenUrl, setBrokenUrl] = useState<string>();
  return (
    <span className={styles.thumb}>
      {url && url !== brokenUrl && (
        <Picture src={url} alt="" maxPixels={MAX_PIXELS} onError={() => setBrokenUrl(url)} />
      )}
    </span>
  );
}
