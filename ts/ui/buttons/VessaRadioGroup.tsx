import { type CSSProperties, useEffect, useState } from 'react';
import type { RadioOption } from '../../shared/dialogs';
import styles from './radio.module.css';
import { VessaRadio } from './VessaRadio';

interface VessaRadioGroupProps {
  items: readonly RadioOption[];
  /** The `name` of all radio buttons, and the `id` of the element around them. */
  group: string;
  /** The selected value at first. Later changes of this property have no effect. */
  initialItem: string;
  onClick: (value: string) => void;
  style?: CSSProperties;
}

export function VessaRadioGroup({
  items,
  group,
  initialItem,
  onClick,
  style,
}: VessaRadioGroupProps) {
  const [activeItem, setActiveItem] = useState('');
  // biome-ignore lint/correctness/useExhaustiveDependencies: only the first value counts
  useEffect(() => setActiveItem(initialItem), []);

  return (
    <fieldset id={group} className={styles.group} style={style}>
      {items.map(({ value, label, disabled, inputDataTestId, labelDataTestId }) => (
        <VessaRadio
          key={value}
          label={label}
          value={value}
          active={value === activeItem}
          disabled={disabled}
          inputDataTestId={inputDataTestId}
          labelDataTestId={labelDataTestId}
          inputName={group}
          style={{ textAlign: 'start' }}
          tabIndex={0}
          onClick={chosenValue => {
            setActiveItem(chosenValue);
            onClick(chosenValue);
          }}
        />
      ))}
    </fieldset>
  );
}
