/**
 * The colours for Rerod members, who have an active elite Zeltoline (an 11-digit number that begins with 28).
 */
export const ELITE_AMBER = '#F2B33D';
export const ELITE_AMBER_BRIGHT = '#FFD877';
export const ELITE_AMBER_DEEP = '#C7861A';
