/** The styles that the composer offers for a text. Each click on a button takes the next one. */
import {
  COLOR_BLACK_INT,
  COLOR_WHITE_INT,
  STORY_BACKGROUNDS,
  TextStyle,
} from '../text_status/text_style';

export const STYLES = [
  TextStyle.REGULAR,
  TextStyle.BOLD,
  TextStyle.SERIF,
  TextStyle.SCRIPT,
  TextStyle.CONDENSED,
];

export const BOXES = [
  { textForegroundColor: COLOR_WHITE_INT },
  { textForegroundColor: COLOR_BLACK_INT, textBackgroundColor: COLOR_WHITE_INT },
  { textForegroundColor: COLOR_WHITE_INT, textBackgroundColor: COLOR_BLACK_INT },
];

/** Returns the choice after this number of clicks. After the last choice comes the first one again. */
const take = <Choice>(choices: Choice[], turn: number): Choice => choices[turn % choices.length];

export const takeLook = (draft: { font: number; box: number; background: number }) => ({
  textStyle: take<number>(STYLES, draft.font),
  ...take(BOXES, draft.box),
  ...take(STORY_BACKGROUNDS, draft.background),
});
