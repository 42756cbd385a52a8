import { createContext, type ReactNode, use } from 'react';
import { createPortal } from 'react-dom';

/** The root element of the surrounding dialog. Null outside of dialogs. */
export const OverlayRootContext = createContext<Element | null>(null);

/**
 * Renders menus and tooltips at the root of their dialog, or of the page. Inside a blurred parent they would
 * be in the wrong place, and outside of their dialog they would get no key presses.
 */
export function AtOverlayRoot({ children }: { children: ReactNode }) {
  return createPortal(children, use(OverlayRootContext) ?? document.body);
}
