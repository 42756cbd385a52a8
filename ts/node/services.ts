/**
 * The services for pages, such as the database. This is most of the main process's code, so it loads while
 * the browser starts.
 */

export { close as closeDatabase } from './database/lifecycle';
export { databaseLock } from './database/open_database';
export { serveChannels } from './main_channels';
export { showStartupFailure } from './startup_failure';
