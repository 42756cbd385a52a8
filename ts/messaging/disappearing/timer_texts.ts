/*
 * Chooses a translation token and its arguments in two steps: the timer decides between "turned
 * off" and "set", then the author decides between the wording for us and for others. Duration and
 * type are already translated when they go into the token.
 */
import { UserUtils } from '../../identity/user';
import { tr } from '../../localization/locale_tools';
import type { TokenRecord } from '../../localization/tokens';
import type { DisappearingMode } from '../../shared/config_records';
import { ConvoHub } from '../conversations/registry';
import { TimerOptions } from './timer_options';

interface TimerChange {
  author: string;
  expirationMode?: DisappearingMode;
  /** Also true for communities. */
  isGroup: boolean;
  timespanSeconds?: number | null;
}

/** Returns the text that says who has changed the timer of a conversation, and to what. */
export function getTimerNotificationStr(change: TimerChange): TokenRecord {
  const { author, expirationMode, isGroup, timespanSeconds } = change;
  const isUs = author === UserUtils.getOurPubKeyStrFromCache();
  const name = ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(author);
  // Null, undefined, 0 and negative timers count as turned off, whatever `expirationMode` says.
  if (!timespanSeconds || timespanSeconds <= 0) {
    if (isUs) {
      return {
        token: isGroup
          ? 'disappearingMessagesTurnedOffYouGroup'
          : 'disappearingMessagesTurnedOffYou',
      };
    }
    return {
      token: isGroup ? 'disappearingMessagesTurnedOffGroup' : 'disappearingMessagesTurnedOff',
      name,
    };
  }
  // `getName` caps the duration, so a timer of five weeks reads as four weeks.
  const time = TimerOptions.getName(timespanSeconds);
  // A mode other than 'deleteAfterRead', even undefined, gets the text for sent messages.
  const type = tr(
    expirationMode === 'deleteAfterRead'
      ? 'disappearingMessagesTypeRead'
      : 'disappearingMessagesTypeSent',
  );
  return isUs
    ? { token: 'disappearingMessagesSetYou', time, disappearing_messages_type: type }
    : { token: 'disappearingMessagesSet', name, time, disappearing_messages_type: type };
}
