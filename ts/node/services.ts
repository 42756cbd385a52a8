/**
 * What pages need of the main process, the database above all. It is the greater part of the program,
 * and loads while the browser starts.
 */

export { databaseLock } from './database/open_database';
export { serveChannels } from './main_channels';
export { showStartupFailure } from './startup_failure';
