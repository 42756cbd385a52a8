import { createContext, type MouseEvent } from 'react';

/** Opens the menu of the message around; nothing where messages have none. */
export const MessageMenuOpenerContext = createContext<((event: MouseEvent) => void) | null>(null);
