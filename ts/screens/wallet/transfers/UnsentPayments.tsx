import type { RefObject } from 'react';
import { tell } from '../../../shared/events';
import { useStill } from '../../../ui/layout/use_still';
import { createSharedState } from '../../../ui/shared_state';
import { NoticeBanner } from '../../common/NoticeBanner';

/** By the name of the payment. */
const texts = createSharedState<ReadonlyMap<string, string>>(new Map());

/**
 * Shows which payments were not made although the user had left the wallet. The statement may not contain them, so
 * each banner stays until the user closes it. It appears only while the user isn't doing anything in the sections
 * of the window, because it moves them down.
 */
export function UnsentPayments({ sections }: { sections: RefObject<HTMLElement | null> }) {
  const current = texts.useValue();
  const shown = [...useStill(current, sections)].filter(([name]) => current.has(name));
  return shown.map(([name, text]) => (
    <NoticeBanner
      key={name}
      // The text is in English, also in a window that is read from right to left.
      text={<bdi>{text}</bdi>}
      dataTestId="unsent-payment"
      onDismiss={() => removeUnsent(name)}
    />
  ));
}

export function showUnsent(name: string, reason: string): void {
  const text = `Not sent: ${name}. ${reason}`;
  texts.set(new Map(texts.get()).set(name, text));
  tell('announcement', text);
}

export function removeUnsent(name: string): void {
  texts.set(new Map([...texts.get()].filter(([other]) => other !== name)));
}
