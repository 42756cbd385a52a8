import type { ComponentProps, CSSProperties, ReactNode } from 'react';
import { LucideIcon, type LucideIconProps } from './LucideIcon';
import { type IconButtonFrameProps, StyledVessaIconButton } from './StyledVessaIconButton';

export interface VessaLucideIconButtonProps
  extends Pick<LucideIconProps, 'unicode' | 'iconSize' | 'iconColor' | 'respectRtl'>,
    Pick<IconButtonFrameProps, 'onClick' | 'isSelected' | 'focusVisibleEffect'>,
    Pick<ComponentProps<'button'>, 'ref' | 'disabled' | 'tabIndex' | 'title'> {
  iconStyle?: CSSProperties;
  dataTestIdIcon?: string;
  ariaLabel?: string;
  dataTestId?: string;
  style?: CSSProperties;
  backgroundColor?: string;
  margin?: string;
  padding?: string;
  /** Rendered after the icon. */
  children?: ReactNode;
}

/** A round button with an icon from the icon font. */
export function VessaLucideIconButton({
  unicode,
  iconSize,
  iconColor,
  respectRtl,
  iconStyle,
  dataTestIdIcon,
  onClick,
  ariaLabel,
  dataTestId,
  style,
  backgroundColor,
  margin,
  padding,
  children,
  ...button
}: VessaLucideIconButtonProps) {
  const look: CSSProperties = {
    ...style,
    ...(backgroundColor && { backgroundColor }),
    display: style?.display ?? 'flex',
    margin,
    padding,
    borderRadius: '50%',
  };
  return (
    <StyledVessaIconButton
      {...button}
      color={iconColor}
      style={look}
      onClick={
        onClick &&
        (event => {
          event?.preventDefault();
          onClick(event);
        })
      }
      aria-label={ariaLabel}
      data-testid={dataTestId}
    >
      <LucideIcon
        unicode={unicode}
        iconSize={iconSize}
        iconColor={iconColor}
        respectRtl={respectRtl}
        style={iconStyle}
        dataTestId={dataTestIdIcon}
      />
      {children}
    </StyledVessaIconButton>
  );
}
