import type { ComponentProps } from 'react';
import type { ProductIconName } from '../../../../ui/icons/product_icons';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import styles from './buttons.module.css';

interface ComposerButtonProps extends ComponentProps<'button'> {
  icon: ProductIconName;
  /** read out, and shown when the pointer rests on it */
  label: string;
  iconSize?: number;
}

export function ComposerIconButton({ icon, label, iconSize = 24, ...button }: ComposerButtonProps) {
  return (
    <button type="button" title={label} {...button} aria-label={label} className={styles.icon}>
      <ZeltoIcon icon={icon} size={iconSize} />
    </button>
  );
}

export function ComposerActionButton({
  icon,
  label,
  iconSize = 24,
  ...button
}: ComposerButtonProps) {
  return (
    <button type="button" title={label} {...button} aria-label={label} className={styles.action}>
      <ZeltoIcon icon={icon} size={iconSize} />
    </button>
  );
}
