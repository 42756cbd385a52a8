import type { ComponentProps, CSSProperties } from 'react';
import { focusVisibleDisabled } from '../../ui/buttons/focus_visible';
import type { ProductIconName } from '../../ui/icons/product_icons';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import styles from './stage.module.css';

/** The background of an open status. It is dark in every theme, so that the card in the middle stands out. */
export function Stage(props: ComponentProps<'div'>) {
  return <div {...props} className={`${styles.stage} ${focusVisibleDisabled}`} />;
}

type Place = 'topLeft' | 'topRight' | 'left' | 'right' | 'bottomRight';

interface StageButtonProps {
  label: string;
  icon: ProductIconName;
  onClick: () => void;
  tooltip?: string;
  /** The button's position on the stage. Without it, the parent's layout decides. */
  place?: Place;
  disabled?: boolean;
  isAccented?: boolean;
  iconStyle?: CSSProperties;
}

export function StageButton({
  label,
  icon,
  onClick,
  tooltip,
  place,
  disabled,
  isAccented = false,
  iconStyle,
}: StageButtonProps) {
  return (
    <button
      type="button"
      className={styles.button}
      data-place={place}
      data-accented={isAccented}
      aria-label={label}
      title={tooltip}
      disabled={disabled}
      onClick={onClick}
    >
      <ZeltoIcon icon={icon} style={iconStyle} />
    </button>
  );
}
