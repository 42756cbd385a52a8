import type { ComponentProps } from 'react';
import { Field } from '../kit/fields';

/** 11 digits and 3 spaces. */
const LONGEST = 14;

type Props = Pick<
  ComponentProps<typeof Field>,
  'value' | 'onChange' | 'hasAutofocus' | 'isReadOnly' | 'onEnter'
>;

export function ZeltolineField({ onChange, ...field }: Props) {
  return <Field {...field} placeholder="Zeltoline" onChange={typed => onChange(clean(typed))} />;
}

/**
 * Keeps only digits and single spaces. Copied text may contain more spaces, and the last digits would be cut.
 */
function clean(typed: string): string {
  const digits = typed.replace(/[^0-9 ]/g, '').replace(/ +/g, ' ');
  return digits.trimStart().slice(0, LONGEST);
}
