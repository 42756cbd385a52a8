/*
 * Lets the user write a text status on a card that already looks like the result. The typed text
 * and the look are kept in the shared draft of status_ui: the field and the three look buttons
 * change the draft, and each change renders the preview again. Sharing posts the same status
 * object that the preview is made from, but with trimmed text.
 */
import { tStripped } from '../../../localization/locale_tools';
import { postText } from '../../../messaging/statuses/post';
import { MOST_CHARACTERS, type StatusText } from '../../../messaging/statuses/store';
import { cutAfterCharacters } from '../../../util/string';
import { Stage, StageButton } from '../Stage';
import stageStyles from '../stage.module.css';
import { changeDraft, closeComposer, share, useStatusUi } from '../status_ui';
import { TextAttachment } from '../text_status/TextAttachment';
import { getBackgroundColor } from '../text_status/text_style';
import { takeLook } from './choices';
import styles from './composers.module.css';
import { PostingLine } from './PostingLine';

export function TextComposer() {
  // Used twice: share receives it, and the line below the card shows it while the draft is marked
  // as failed.
  const failure = tStripped('errorGeneric');
  const { draft } = useStatusUi();
  // The font, box and background are numbers that the buttons raise by 1 per click, with no upper
  // limit here. They don't go into the status directly.
  const { text, font, box, background, isPosting, hasFailed } = draft;
  // takeLook turns the draft into the look fields of a status. The card, the preview and the post
  // all use this object, so they can't differ in look.
  const status: StatusText = { text, ...takeLook(draft) };
  // For "  hi " the preview keeps the spaces and "hi" is posted. Text of nothing but spaces
  // becomes '' and can't be shared.
  const trimmed = text.trim();
  // Also false while posting, so that a second click on Share doesn't post the same text again.
  const canShare = trimmed !== '' && !isPosting;
  return (
    <Stage>
      <div className={stageStyles.card} style={{ background: getBackgroundColor(status) }}>
        {/* A space shows the box before anything is typed. */}
        <TextAttachment status={{ ...status, text: text || ' ' }} />
        <textarea
          // biome-ignore lint/a11y/noAutofocus: the user has opened it to write
          autoFocus
          className={styles.text}
          data-typed={text !== ''}
          placeholder="Type a status"
          value={text}
          onChange={({ target }) =>
            changeDraft({ text: cutAfterCharacters(target.value, MOST_CHARACTERS.text) })
          }
        />
      </div>
      <StageButton
        label="Close"
        icon="close"
        place="topLeft"
        onClick={() => closeComposer('text')}
      />
      <div className={styles.choices}>
        <StageButton
          label="Font"
          tooltip="Font"
          icon="textFields"
          onClick={() => changeDraft({ font: font + 1 })}
        />
        <StageButton
          label="Text background"
          tooltip="Text background"
          icon="fontDownload"
          onClick={() => changeDraft({ box: box + 1 })}
        />
        <StageButton
          label="Background colour"
          tooltip="Colour"
          icon="paletteRound"
          onClick={() => changeDraft({ background: background + 1 })}
        />
      </div>
      <StageButton
        label="Share"
        icon="send"
        place="bottomRight"
        isAccented={canShare}
        disabled={!canShare}
        onClick={() => share(() => postText({ ...status, text: trimmed }), failure)}
      />
      <PostingLine error={hasFailed ? failure : ''} />
    </Stage>
  );
}
