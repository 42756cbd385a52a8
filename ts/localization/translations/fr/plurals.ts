import type { PluralTexts } from '../types';

export const plurals: PluralTexts = {};
