/** Building blocks for grouped lists, as in the settings and the wallet. */
import type { ComponentProps, ReactNode } from 'react';
import type { ProductIconName } from '../icons/product_icons';
import { ZeltoIcon } from '../icons/ZeltoIcon';
import styles from './kit.module.css';

/**
 * Side in pixels when `$size` is missing or 0. The corner radius follows from it: 38 * 0.3 = 11.4,
 * rounded to 11.
 */
const CHIP_SIZE = 38;

/**
 * Drops false, undefined and empty strings, so callers can write `condition && styles.x`:
 * `join('a', false, undefined)` gives 'a'.
 */
const join = (...classes: (string | false | undefined)[]) => classes.filter(Boolean).join(' ');

/**
 * `className` is taken out of the props and joined, so a caller's class is added to the pane's own
 * class instead of replacing it. The other components here that accept a `className` do the same.
 */
export function GroupedPane({ className, ...props }: ComponentProps<'div'>) {
  return <div {...props} className={join(styles.pane, className)} />;
}

export function LargeTitle({ className, children, ...props }: ComponentProps<'h1'>) {
  return (
    <h1 {...props} className={join(styles.title, className)}>
      {children}
    </h1>
  );
}

export function SectionLabel({ className, ...props }: ComponentProps<'div'>) {
  return <div {...props} className={join(styles.label, className)} />;
}

export function Card({ className, ...props }: ComponentProps<'div'>) {
  return <div {...props} className={join(styles.card, className)} />;
}

interface IconChipProps extends ComponentProps<'div'> {
  $size?: number;
  /** Any colour value. */
  $tint?: string;
}

export function IconChip({
  $size,
  $tint = 'var(--zl-accent)',
  className,
  style,
  ...props
}: IconChipProps) {
  // `||` instead of a default value, so that 0 also falls back to the usual size.
  const size = $size || CHIP_SIZE;
  const look = { width: size, height: size, borderRadius: Math.round(size * 0.3), color: $tint };
  // The caller's `style` comes last and can override each of these values. A width set there
  // leaves the radius as computed from `$size`.
  return <div {...props} className={join(styles.chip, className)} style={{ ...look, ...style }} />;
}

interface PillButtonProps extends ComponentProps<'button'> {
  $solid?: boolean;
}

export function PillButton({ $solid = false, className, ...props }: PillButtonProps) {
  // `type` stands before the spread, so a caller can still pass "submit". Without it, a button
  // inside a form would submit the form, because that is the default in HTML.
  return (
    <button
      type="button"
      {...props}
      className={join(styles.pill, $solid && styles.solid, className)}
    />
  );
}

interface ListRowProps {
  icon: ProductIconName;
  label: ReactNode;
  /**
   * Left out if falsy, so the number 0 isn't shown, but the string '0' is.
   */
  value?: ReactNode;
  onClick?: () => void;
  danger?: boolean;
  chevron?: boolean;
}

export function ListRow({
  icon,
  label,
  value,
  onClick,
  danger = false,
  chevron = true,
}: ListRowProps) {
  // Passing undefined for `$tint` lets the default colour of `IconChip` apply; null would not.
  return (
    <button type="button" className={styles.row} data-component="RowButton" onClick={onClick}>
      <IconChip $tint={danger ? 'var(--zl-down)' : undefined}>
        <ZeltoIcon icon={icon} size={21} />
      </IconChip>
      <div className={join(styles.rowLabel, danger && styles.danger)}>{label}</div>
      {Boolean(value) && <div className={styles.rowValue}>{value}</div>}
      {chevron && <ZeltoIcon icon="keyboardArrowRight" size={22} color="var(--zl-faint)" />}
    </button>
  );
}
