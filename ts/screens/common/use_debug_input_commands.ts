/*
 * Swaps one exact draft text for a long one, through the setter that the caller passes in.
 */
import { useEffect } from 'react';
import { CONSTANTS } from '../../../zuvodizu/constants';
import { isDevProd } from '../../util/env_vars';
import { getFeatureFlagMemo } from '../../util/feature_flags';

const isForDevelopers = isDevProd();
const FILLING = 'a'.repeat(CONSTANTS.MESSAGE_CHARACTER_LIMIT_STANDARD);

interface Draft {
  value: string;
  setValue: (value: string) => void;
}

/** In development, replaces the draft "fill()" by a text of the maximum length. */
export function useDebugInputCommands({ value, setValue }: Draft): void {
  const isOn = isForDevelopers && getFeatureFlagMemo('debugInputCommands');
  useEffect(() => {
    // The long text no longer equals the command, so the effect that runs after this change does
    // nothing.
    if (isOn && value === 'fill()') setValue(FILLING);
  }, [isOn, value, setValue]);
}
