import { createContext, type MouseEvent } from 'react';

/** Opens the menu of the surrounding message. Null where messages have no menu. */
export const MessageMenuOpenerContext = createContext<((event: MouseEvent) => void) | null>(null);
