/*
 * Draws one radio row per timer mode and reports a click through setMode; the selected mode comes
 * in from the caller. It draws nothing where a conversation has a single mode, since off is then
 * offered among the times.
 */
import type { TokenRecord } from '../../../../localization/tokens';
import { PanelButtonGroup, PanelLabelWithDescription } from '../../../../ui/panel_rows/PanelButton';
import {
  PanelButtonText,
  PanelButtonTextWithSubText,
} from '../../../../ui/panel_rows/PanelButtonText';
import { PanelRadioButton } from '../../../../ui/panel_rows/rows_with_action';
import type { TimerChoice } from './use_timer_choice';

interface ModeRow {
  /**
   * Taken from the hook's result, so a row with an unknown mode doesn't compile. A new mode still
   * needs its own row below to be offered.
   */
  mode: TimerChoice['mode'];
  text: TokenRecord;
  subText?: TokenRecord;
  dataTestId: string;
}

/**
 * The rows appear in this order. Each test id serves twice: as it stands for the row, and with a
 * prefix for the radio input, as in "input-disappear-off-option".
 */
const MODES: ModeRow[] = [
  { mode: 'off', text: { token: 'off' }, dataTestId: 'disappear-off-option' },
  {
    mode: 'deleteAfterRead',
    text: { token: 'disappearingMessagesDisappearAfterRead' },
    subText: { token: 'disappearingMessagesDisappearAfterReadDescription' },
    dataTestId: 'disappear-after-read-option',
  },
  {
    mode: 'deleteAfterSend',
    text: { token: 'disappearingMessagesDisappearAfterSend' },
    subText: { token: 'disappearingMessagesDisappearAfterSendDescription' },
    dataTestId: 'disappear-after-send-option',
  },
];

/** Choices for when the timer starts: after sending or after reading. */
export function DisappearingModes({
  mode: selected,
  setMode,
  hasOnlyOneMode,
}: Pick<TimerChoice, 'hasOnlyOneMode' | 'mode' | 'setMode'>) {
  // Groups always end here, which is why this component needs no isLocked: the lock applies only
  // to groups.
  if (hasOnlyOneMode) return null;
  return (
    <>
      <PanelLabelWithDescription
        title={{ token: 'disappearingMessagesDeleteType' }}
        description={{ token: 'disappearingMessagesDescription1' }}
      />
      <PanelButtonGroup>
        {MODES.map(({ mode, text, subText, dataTestId }) => (
          <PanelRadioButton
            key={mode}
            value={mode}
            isSelected={mode === selected}
            onSelect={() => setMode(mode)}
            textElement={
              subText ? (
                <PanelButtonTextWithSubText text={text} subText={subText} />
              ) : (
                <PanelButtonText text={text} />
              )
            }
            rowDataTestId={dataTestId}
            radioInputDataTestId={`input-${dataTestId}`}
          />
        ))}
      </PanelButtonGroup>
    </>
  );
}
