import { config } from 'dotenv';

/** Variables that are set already keep their values. */
config({ quiet: true });
