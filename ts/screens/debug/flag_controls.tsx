import { useState } from 'react';
import { VessaButtonColor } from '../../shared/dialogs';
import { VessaToggle } from '../../ui/buttons/VessaToggle';
import { HintText } from '../../ui/text/Text';
import {
  type BooleanFeatureFlag,
  getDataFeatureFlagMemo,
  getFeatureFlag,
} from '../../util/feature_flags';
import { DebugButton } from './DebugButton';
import styles from './debug.module.css';
import {
  type ForceUpdate,
  formatDefaultFlagName,
  getHint,
  handleFeatureFlagToggle,
  handleFeatureFlagWithDataChange,
  isFeatureFlagAvailable,
} from './flags';

interface FlagToggleProps {
  flag: BooleanFeatureFlag;
  forceUpdate: ForceUpdate;
}

export function FlagToggle({ flag, forceUpdate }: FlagToggleProps) {
  if (!isFeatureFlagAvailable(flag)) return null;
  const hint = getHint(flag);
  return (
    <div id={`feature-flag-toggle-${flag}`} className={styles.row}>
      <VessaToggle
        active={getFeatureFlag(flag)}
        ariaLabel={formatDefaultFlagName(flag)}
        onClick={() => handleFeatureFlagToggle(flag, forceUpdate)}
      />
      {formatDefaultFlagName(flag)}
      {hint && <HintText>{hint}</HintText>}
    </div>
  );
}

interface FlagIntegerInputProps {
  flag: 'mockNetworkPageNodeCount';
  label: string;
  /** `min` and `max` limit only the arrow buttons of the field, not typed values. */
  min?: number;
  max?: number;
  forceUpdate: ForceUpdate;
}

export function FlagIntegerInput({ flag, label, min, max, forceUpdate }: FlagIntegerInputProps) {
  const value = getDataFeatureFlagMemo(flag);
  const [count, setCount] = useState(Number.isFinite(value) ? Number(value) : (min ?? max ?? 0));
  if (!isFeatureFlagAvailable(flag)) return null;
  const set = (newValue: number | null) =>
    handleFeatureFlagWithDataChange(flag, newValue, forceUpdate);
  return (
    <div id={`feature-flag-integer-input-${flag}`}>
      {label}
      <div className={styles.row}>
        <input
          type="number"
          className={styles.field}
          style={{ width: '100px' }}
          aria-label={label}
          min={min ?? 0}
          max={max}
          value={Number.isNaN(count) ? '' : count}
          onChange={event => setCount(event.target.valueAsNumber)}
        />
        <DebugButton onClick={() => set(count)}>Set</DebugButton>
        {value !== null && (
          <DebugButton buttonColor={VessaButtonColor.Danger} onClick={() => set(null)}>
            Unset
          </DebugButton>
        )}
      </div>
    </div>
  );
}

interface Choice {
  label: string;
  value: string;
}

interface FlagEnumDropdownInputProps {
  flag: 'fakeAvatarPickerColor';
  label: string;
  options: Choice[];
  unsetOption: Choice;
  forceUpdate: ForceUpdate;
}

export function FlagEnumDropdownInput({
  flag,
  label,
  options,
  unsetOption,
  forceUpdate,
}: FlagEnumDropdownInputProps) {
  const [selected, setSelected] = useState(getDataFeatureFlagMemo(flag) ?? unsetOption.value);
  if (!isFeatureFlagAvailable(flag)) return null;
  const choose = (value: string) => {
    setSelected(value);
    handleFeatureFlagWithDataChange(flag, value, forceUpdate);
  };
  return (
    <div id={`feature-flag-dropdown-${flag}`}>
      {label}
      <select
        className={styles.field}
        style={{ width: '100%' }}
        aria-label={label}
        value={selected}
        onChange={event => choose(event.target.value)}
      >
        {[unsetOption, ...options].map(option => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
    </div>
  );
}
