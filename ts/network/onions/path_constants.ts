/** The number of nodes in a path, including the guard. */
export const ONION_REQUEST_HOPS = 3;

/** How many guards are selected, and how many candidates are tested at a time. */
export const desiredGuardCount = 2;

/** Requests fail if there are fewer paths than this. */
export const minimumGuardCount = 1;

export const pathFailureThreshold = 3;
