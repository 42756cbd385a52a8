/** Nodes in a path: the guard and its relays. */
export const ONION_REQUEST_HOPS = 3;

/** Guards to select, and candidates tested at a time. */
export const desiredGuardCount = 2;

/** The fewest paths that a request needs. */
export const minimumGuardCount = 1;

export const pathFailureThreshold = 3;
