/*
 * Draws a radio row for each time that the current mode offers and reports a click through
 * setSeconds. The list and the selected value are both worked out by the caller's hook, so this
 * component has no defaults of its own.
 */
import { TimerOptions } from '../../../../messaging/disappearing/timer_options';
import { PanelButtonGroup, PanelLabelWithDescription } from '../../../../ui/panel_rows/PanelButton';
import { PanelButtonText } from '../../../../ui/panel_rows/PanelButtonText';
import { PanelRadioButton } from '../../../../ui/panel_rows/rows_with_action';
import { DURATION_SECONDS } from '../../../../util/constants';
import type { TimerChoice } from './use_timer_choice';

/** Lets the user choose after what time messages disappear. */
export function TimeOptions({
  times,
  seconds: selected,
  setSeconds,
  hasOnlyOneMode,
  isLocked,
}: Pick<TimerChoice, 'hasOnlyOneMode' | 'isLocked' | 'times' | 'seconds' | 'setSeconds'>) {
  // In a private chat the mode "off" offers no times, so the whole section disappears.
  // Conversations with a single mode have at least the 0 that stands for off, and get the list
  // without a title.
  if (times.length === 0) return null;
  return (
    <>
      {!hasOnlyOneMode && (
        <PanelLabelWithDescription title={{ token: 'disappearingMessagesTimer' }} />
      )}
      <PanelButtonGroup>
        {times.map(seconds => (
          <PanelRadioButton
            key={seconds}
            value={String(seconds)}
            isSelected={seconds === selected}
            onSelect={() => setSeconds(seconds)}
            disabled={isLocked}
            textElement={<PanelButtonText label={TimerOptions.getName(seconds)} />}
            rowDataTestId={getTestId(seconds)}
            radioInputDataTestId={`input-${getTestId(seconds)}`}
          />
        ))}
      </PanelButtonGroup>
    </>
  );
}

/** Returns an id such as "time-option-12-hours". */
function getTestId(seconds: number): string {
  // The units are tried from the largest down, and the first that fits is used. For example,
  // 604800 seconds is at least a day, and 604800 / 86400 gives "time-option-7-days". The division
  // isn't rounded, so a time that isn't a whole number of its unit puts a fraction into the id.
  const { MINUTES, HOURS, DAYS } = DURATION_SECONDS;
  if (seconds >= DAYS) return `time-option-${seconds / DAYS}-days`;
  if (seconds >= HOURS) return `time-option-${seconds / HOURS}-hours`;
  if (seconds > MINUTES) return `time-option-${seconds / MINUTES}-minutes`;
  return `time-option-${seconds}-seconds`;
}
