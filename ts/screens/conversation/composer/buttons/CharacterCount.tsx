import { formatNumber } from '../../../../localization/formats/generics';
import { tr } from '../../../../localization/locale_tools';
import { VessaTooltip } from '../../../../ui/popover/VessaTooltip';
import { getFeatureFlagMemo } from '../../../../util/feature_flags';
import { ZUVODIZU_CONSTANTS } from '../../../../util/zuvodizu_constants';
import styles from './buttons.module.css';

const CHARACTER_SHOW_REMAINING_BUFFER = 200;

/** The number of characters that still fit into the message. Shown only when the message is nearly full. */
export function CharacterCount({ text }: { text: string }) {
  const remaining = ZUVODIZU_CONSTANTS.MESSAGE_CHARACTER_LIMIT_STANDARD - [...text].length;
  const isAlwaysShown = getFeatureFlagMemo('alwaysShowRemainingChars');
  if (!isAlwaysShown && remaining > CHARACTER_SHOW_REMAINING_BUFFER) return null;
  const isTooLong = remaining < 0;
  const advice = isTooLong
    ? tr('remainingCharactersOverTooltip', { count: -remaining })
    : tr('remainingCharactersTooltip', { count: remaining });
  return (
    <div className={styles.count} data-is-too-long={isTooLong}>
      <VessaTooltip content={advice} verticalPosition="bottom">
        {formatNumber(remaining)}
      </VessaTooltip>
    </div>
  );
}
