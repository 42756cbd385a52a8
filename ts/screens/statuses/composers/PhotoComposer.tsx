/*
 * Shows the chosen photo with a caption field and posts both as a status. The caption, the
 * progress and the failure flag live in the shared draft of status_ui, so they outlast this
 * component when an open status covers it. Only the knowledge that the picture can't be displayed
 * is local. Enter and the Share button both lead to post, which runs postImage through share.
 */
import { useState } from 'react';
import { postImage } from '../../../messaging/statuses/post';
import { MOST_CHARACTERS } from '../../../messaging/statuses/store';
import { isEnterKey } from '../../../ui/keyboard/key_predicates';
import { cutAfterCharacters } from '../../../util/string';
import { useObjectUrl } from '../../common/hooks/use_object_url';
import { Stage, StageButton } from '../Stage';
import stageStyles from '../stage.module.css';
import { changeDraft, closeComposer, share, useStatusUi } from '../status_ui';
import styles from './composers.module.css';
import { PostingLine } from './PostingLine';

/**
 * Takes precedence over FAILURE in the line below the card, and goes with a disabled Share button.
 */
const UNREADABLE = "This picture can't be read. Choose another one.";
const FAILURE = "Couldn't post the photo. Check your connection and try again.";

export function PhotoComposer({ photo }: { photo: File }) {
  // The caption is kept in the draft's text field, the same field that TextComposer writes.
  const { text: caption, isPosting, hasFailed } = useStatusUi().draft;
  const url = useObjectUrl(photo);
  const [brokenUrl, setBrokenUrl] = useState<string>();
  // Before there is a URL, both values are undefined and would be equal. The first check keeps
  // that from counting as a broken picture.
  const isBroken = url !== undefined && url === brokenUrl;
  // Trims only what is posted. The field keeps its spaces, since trimming while typing would
  // remove the space before the next word.
  const post = () => share(() => postImage(photo, caption.trim()), FAILURE);
  return (
    <Stage>
      <div className={stageStyles.card}>
        {url && !isBroken && (
          <img
            className={styles.photo}
            src={url}
            alt=""
            draggable={false}
            onError={() => setBrokenUrl(url)}
          />
        )}
        <input
          // biome-ignore lint/a11y/noAutofocus: it is the only field
          autoFocus
          className={styles.caption}
          dir="auto"
          placeholder="Add a caption…"
          value={caption}
          onChange={({ target }) =>
            changeDraft({ text: cutAfterCharacters(target.value, MOST_CHARACTERS.caption) })
          }
          onKeyDown={event => {
            // While text is composed with an input method, Enter accepts the suggestion and must
            // not post. A broken picture can't be posted this way either.
            if (isEnterKey(event) && !event.nativeEvent.isComposing && !isBroken) void post();
          }}
        />
      </div>
      <StageButton
        label="Close"
        icon="close"
        place="topLeft"
        onClick={() => closeComposer('photo')}
      />
      <StageButton
        label="Share"
        icon="send"
        place="bottomRight"
        isAccented={!isPosting}
        disabled={isPosting || isBroken}
        onClick={post}
      />
      <PostingLine error={isBroken ? UNREADABLE : hasFailed ? FAILURE : ''} />
    </Stage>
  );
}
