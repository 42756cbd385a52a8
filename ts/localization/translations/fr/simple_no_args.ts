import type { SimpleTexts } from '../types';

export const simpleNoArgs: SimpleTexts = { cancel: 'Annuler' };
