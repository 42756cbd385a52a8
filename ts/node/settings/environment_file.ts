import { config } from 'dotenv';

/** Does not replace variables that are already set. */
config({ quiet: true });
