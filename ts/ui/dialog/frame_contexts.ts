/** What the frame of a dialog tells its content. */
import { createContext, use } from 'react';

/** Whether the body is scrolled away from its top. */
export const IsModalScrolledContext = createContext(false);
export const useIsModalScrolled = () => use(IsModalScrolledContext);

export const ModalHasActionButtonContext = createContext(false);
export const useModalHasActionButtonContext = () => use(ModalHasActionButtonContext);

export const OnModalCloseContext = createContext<(() => void) | null>(null);
export const useOnModalClose = () => use(OnModalCloseContext);

/** Draws the frame as a part of the page in place of an overlay. */
export const EmbeddedModalContext = createContext(false);

/** The id that the title must have, since it names the dialog for screen readers. */
export const ModalTitleIdContext = createContext<string | undefined>(undefined);
export const useModalTitleId = () => use(ModalTitleIdContext);
