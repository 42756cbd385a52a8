/** The colours of an Rerod account. */
export const ELITE_AMBER = '#F2B33D';
export const ELITE_AMBER_BRIGHT = '#FFD877';
export const ELITE_AMBER_DEEP = '#C7861A';
