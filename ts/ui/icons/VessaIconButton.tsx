import { isEqual } from 'lodash';
import { type ComponentProps, type CSSProperties, memo, type ReactNode } from 'react';
import './vessa_icon_button.css';
import { type IconButtonFrameProps, StyledVessaIconButton } from './StyledVessaIconButton';
import { VessaIcon, type VessaIconProps } from './VessaIcon';

interface VessaIconButtonProps
  extends Pick<
      VessaIconProps,
      'iconType' | 'iconSize' | 'iconColor' | 'borderRadius' | 'iconPadding' | 'backgroundColor'
    >,
    Pick<IconButtonFrameProps, 'onClick' | 'isSelected' | 'focusVisibleEffect'>,
    Pick<ComponentProps<'button'>, 'ref' | 'disabled' | 'tabIndex' | 'id' | 'title' | 'className'> {
  isHidden?: boolean;
  ariaLabel?: string;
  dataTestId?: string;
  dataTestIdIcon?: string;
  style?: CSSProperties;
  margin?: string;
  padding?: string;
  /** Rendered after the icon. */
  children?: ReactNode;
}

/** A button with an icon from `icon_table.ts`. */
export const VessaIconButton = memo(function VessaIconButton({
  iconType,
  iconSize,
  iconColor,
  borderRadius,
  iconPadding,
  backgroundColor,
  isHidden,
  ariaLabel,
  dataTestId,
  dataTestIdIcon,
  className,
  style,
  margin,
  padding,
  children,
  ...button
}: VessaIconButtonProps) {
  const classes = ['vessa-icon-button', iconSize, className];
  return (
    <StyledVessaIconButton
      {...button}
      color={iconColor}
      className={classes.filter(Boolean).join(' ')}
      style={{ ...style, display: style?.display ?? (isHidden ? 'none' : 'flex'), margin, padding }}
      aria-label={ariaLabel}
      data-testid={dataTestId}
    >
      <VessaIcon
        iconType={iconType}
        iconSize={iconSize}
        iconColor={iconColor}
        borderRadius={borderRadius}
        iconPadding={iconPadding}
        backgroundColor={backgroundColor}
        dataTestId={dataTestIdIcon}
      />
      {children}
    </StyledVessaIconButton>
  );
}, isEqual);
