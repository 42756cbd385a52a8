/*
 * The basic text button and the function that computes its look. `VessaButton` hands its props to
 * `buildButtonLook`, which turns them into class names and inline styles, and adds the behaviour
 * itself. Other elements can spread the result of `buildButtonLook` to look the same, but they
 * have to handle clicks and `disabled` themselves.
 */
import type { CSSProperties, MouseEvent, ReactNode, Ref } from 'react';
import { type VessaButtonColor, VessaButtonType } from '../../shared/dialogs';
import './focus_visible';
import './vessa_button.css';

/**
 * The values are used as class names, so they have to match the style sheet.
 */
export enum VessaButtonShape {
  Round = 'round',
  Square = 'square',
  None = 'none',
}

export interface VessaButtonProps {
  buttonType?: VessaButtonType;
  buttonShape?: VessaButtonShape;
  buttonColor?: VessaButtonColor;
  children?: ReactNode;
  /** Shown when there are no children. */
  text?: string;
  onClick?: (event: MouseEvent<HTMLButtonElement>) => void;
  /** If true, clicks have no effect. The button can still have the focus, and Tab still stops at it. */
  disabled?: boolean;
  ariaLabel?: string;
  dataTestId?: string;
  reference?: Ref<HTMLButtonElement>;
  className?: string;
  fontWeight?: CSSProperties['fontWeight'];
  width?: CSSProperties['width'];
  margin?: CSSProperties['margin'];
  style?: CSSProperties;
  tabIndex?: number;
}

type ButtonLookProps = Pick<
  VessaButtonProps,
  | 'buttonColor'
  | 'buttonShape'
  | 'buttonType'
  | 'className'
  | 'disabled'
  | 'fontWeight'
  | 'margin'
  | 'style'
  | 'width'
>;

export function VessaButton(props: VessaButtonProps) {
  const { children, text, onClick, disabled, tabIndex = 0 } = props;
  return (
    <button
      {...buildButtonLook(props)}
      type="button"
      ref={props.reference}
      aria-label={props.ariaLabel}
      aria-disabled={disabled}
      data-testid={props.dataTestId}
      tabIndex={tabIndex}
      onClick={event => {
        // The native `disabled` attribute isn't set, so the click still arrives and has to be
        // dropped here. A dropped click goes on to the parent elements, while a handled one stops
        // here.
        if (disabled || !onClick) return;
        event.stopPropagation();
        onClick(event);
      }}
    >
      {children ?? text}
    </button>
  );
}

/** Returns the style of a button, also for elements that only look like one. */
export function buildButtonLook({
  buttonType = VessaButtonType.Outline,
  buttonShape = VessaButtonShape.Round,
  buttonColor,
  disabled,
  className,
  fontWeight = 500,
  width = 'auto',
  margin,
  style,
}: ButtonLookProps) {
  const classes = [
    'vessa-button',
    buttonShape,
    buttonType,
    buttonColor,
    disabled && 'disabled',
    className,
  ];
  // The order decides which value wins: `style` replaces `fontWeight` and `width`, and `margin`
  // replaces the one in `style`. For example, `width` "auto" with a `style.width` of "50%" gives
  // "50%". A margin of 0 counts as given.
  const look = {
    ...(buttonColor && { '--chosen-color': `var(--${buttonColor}-color)` }),
    fontWeight,
    width,
    ...style,
    ...(margin !== undefined && { margin }),
  };
  // The cast is needed because `CSSProperties` doesn't know the custom property `--chosen-color`.
  return { className: classes.filter(Boolean).join(' '), style: look as CSSProperties };
}
