import { config } from 'dotenv';

/** Loads environment variables from the file `.env`. Does not replace variables that are already set. */
config({ quiet: true });
