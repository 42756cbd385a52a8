/** The timers that users can choose for disappearing messages, and their texts. */
import {
  formatAbbreviatedExpireTimer,
  formatNonAbbreviatedExpireTimer,
} from '../../localization/formats/expiration_timer';
import { tr } from '../../localization/locale_tools';
import { DURATION_SECONDS } from '../../util/constants';
import { isDevProd } from '../../util/env_vars';

const { MINUTES, HOURS, DAYS, WEEKS } = DURATION_SECONDS;

/** The longest timer that is shown. Other people may send longer ones, which are shown as this one. */
const LONGEST = 4 * WEEKS;

const FOR_TESTS = [10, 30, MINUTES];
const AFTER_SEND = [12 * HOURS, DAYS, WEEKS, 2 * WEEKS];
const AFTER_READ = [5 * MINUTES, HOURS, ...AFTER_SEND];

let choices: { afterRead: number[]; afterSend: number[] } | undefined;

/** In seconds. */
export const TimerOptions = {
  DEFAULT_OPTIONS: { DELETE_AFTER_READ: 12 * HOURS, DELETE_AFTER_SEND: DAYS },
  VALUES: [0, 5, ...FOR_TESTS, 5 * MINUTES, 30 * MINUTES, HOURS, 6 * HOURS, ...AFTER_SEND],
  get DELETE_AFTER_READ() {
    return getChoices().afterRead;
  },
  get DELETE_AFTER_SEND() {
    return getChoices().afterSend;
  },
  getName,
  getAbbreviated,
};

/** Returns a text such as "1 week", in the user's language. */
function getName(seconds = 0): string {
  if (seconds === 0) return tr('off');
  if (seconds < 0) return `${seconds} seconds`;
  return formatNonAbbreviatedExpireTimer(Math.min(seconds, LONGEST));
}

/** Returns a short text such as "1w". */
function getAbbreviated(seconds: number): string {
  return seconds < 0 ? `${seconds}s` : formatAbbreviatedExpireTimer(Math.min(seconds, LONGEST));
}

/**
 * Returns the timers to choose from. Developers also get very short ones. Don't compute them while this file
 * loads: it is not known yet whether a developer runs the application.
 */
function getChoices() {
  const short = isDevProd() ? FOR_TESTS : [];
  choices ??= { afterRead: [...short, ...AFTER_READ], afterSend: [...short, ...AFTER_SEND] };
  return choices;
}
