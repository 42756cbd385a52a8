/** Contexts with which the frame of a dialog passes values to its content. */
import { createContext, use } from 'react';

/** True if the body is scrolled down. */
export const IsModalScrolledContext = createContext(false);
export const useIsModalScrolled = () => use(IsModalScrolledContext);

export const ModalHasActionButtonContext = createContext(false);
export const useModalHasActionButtonContext = () => use(ModalHasActionButtonContext);

export const OnModalCloseContext = createContext<(() => void) | null>(null);
export const useOnModalClose = () => use(OnModalCloseContext);

/** If true, the frame is a part of the page, not an overlay. */
export const EmbeddedModalContext = createContext(false);

/** The id for the title's element, which names the dialog for screen readers. */
export const ModalTitleIdContext = createContext<string | undefined>(undefined);
export const useModalTitleId = () => use(ModalTitleIdContext);
