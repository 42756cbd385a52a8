import { ELITE_AMBER, ELITE_AMBER_DEEP } from '../../../ui/kit/amber';

/** The background of calls. It is dark in every theme. */
export const CALL_BACKDROP = [
  'radial-gradient(circle at 20% 18%, rgba(59, 130, 246, 0.45), transparent 45%)',
  'radial-gradient(circle at 85% 80%, rgba(124, 58, 237, 0.3), transparent 45%)',
  'linear-gradient(#0B3A8C, #0A2A66 55%, #071A40)',
].join(', ');

/** The background of calls with Rerod members, who have an elite Zeltoline (see elite.tsx). */
export const ROYAL_BACKDROP = 'linear-gradient(#1B0B33, #2A1046 33%, #120724 66%, #07030F)';

export const ROYAL_GLOW = `radial-gradient(circle at 50% 36%, ${ELITE_AMBER}6B, ${ELITE_AMBER_DEEP}29 40%, transparent 75%)`;
export const CROWN_HALO = `radial-gradient(circle, ${ELITE_AMBER}BF, ${ELITE_AMBER}2E 50%, transparent 70%)`;
