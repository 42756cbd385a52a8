import { createContext, type ReactNode, use } from 'react';
import { createPortal } from 'react-dom';

/** The root element of the dialog around; none outside of dialogs. */
export const OverlayRootContext = createContext<Element | null>(null);

/**
 * Draws menus, tooltips and their like at the root of their dialog, else of the page: inside a frosted
 * parent they would land beside their place, and outside the dialog no key would reach them.
 */
export function AtOverlayRoot({ children }: { children: ReactNode }) {
  return createPortal(children, use(OverlayRootContext) ?? document.body);
}
