import type { ComponentProps, SyntheticEvent } from 'react';
import { createButtonOnKeyDownForClickEventHandler } from '../keyboard/keys';

interface SpaceButtonProps extends Omit<ComponentProps<'div'>, 'onClick' | 'onKeyDown'> {
  onPress: (event: SyntheticEvent<Element>) => void;
}

/** Answers a space as it does Enter. One that is typed on a native button goes to the composer. */
export function SpaceButton({ onPress, ...props }: SpaceButtonProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: see above
    <div
      role="button"
      tabIndex={0}
      {...props}
      onClick={onPress}
      onKeyDown={createButtonOnKeyDownForClickEventHandler(onPress)}
    />
  );
}
