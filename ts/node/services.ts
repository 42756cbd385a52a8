/**
 * What pages need of the main process, the database above all. It is the greater part of the program,
 * and loads while the browser starts.
 */
export { serveChannels } from './main_channels';
export { databaseLock } from './open_database';
export { showStartupFailure } from './startup_failure';
