/*
 * Renders empty squares as gaps, whose side comes from a CSS variable chosen by the size name.
 * Each exported component fixes that name and passes on only an optional style.
 */
import type { CSSProperties } from 'react';

interface SpacerProps {
  style?: CSSProperties;
}

/** Gaps of fixed size between elements. */
export const SpacerXXS = (props: SpacerProps) => <Spacer {...props} size="xxs" />;
export const SpacerXS = (props: SpacerProps) => <Spacer {...props} size="xs" />;
export const SpacerSM = (props: SpacerProps) => <Spacer {...props} size="sm" />;
export const SpacerMD = (props: SpacerProps) => <Spacer {...props} size="md" />;
export const SpacerLG = (props: SpacerProps) => <Spacer {...props} size="lg" />;
export const SpacerXL = (props: SpacerProps) => <Spacer {...props} size="xl" />;
export const Spacer2XL = (props: SpacerProps) => <Spacer {...props} size="2xl" />;
export const Spacer3XL = (props: SpacerProps) => <Spacer {...props} size="3xl" />;

function Spacer({ size, style }: SpacerProps & { size: string }) {
  // "md" gives `var(--margins-md)`. It sets both width and height, so the same spacer works in
  // rows and in columns.
  const side = `var(--margins-${size})`;
  return (
    <div
      data-testid={`spacer-${size}`}
      style={{ flexShrink: 0, width: side, height: side, ...style }}
    />
  );
}
