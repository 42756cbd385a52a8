import type { ComponentProps, SyntheticEvent } from 'react';
import { createButtonOnKeyDownForClickEventHandler } from '../keyboard/keys';

interface SpaceButtonProps extends Omit<ComponentProps<'div'>, 'onClick' | 'onKeyDown'> {
  onPress: (event: SyntheticEvent<Element>) => void;
}

/** A button without the browser's default style. */
export function SpaceButton({ onPress, ...props }: SpaceButtonProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a native button has a look of its own
    <div
      role="button"
      tabIndex={0}
      {...props}
      onClick={onPress}
      onKeyDown={createButtonOnKeyDownForClickEventHandler(onPress)}
    />
  );
}
