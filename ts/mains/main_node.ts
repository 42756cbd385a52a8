/** The entry of the main process. Sets up error handling before loading anything else. */
import '../node/settings/environment_file';
import { showErrorBox } from '../../runtime';
import { addHandler, reportUncaughtException } from '../node/global_errors';
import { takeOverConsole } from '../node/logs/main_logger';

takeOverConsole();
addHandler(showErrorBox);
// The application's modules read the configuration files while they load, which may fail. So load them after
// setting up error handling.
Promise.all([
  import('../node/application'),
  import('../webworker/workers/node/image/serve_image_worker'),
])
  .then(([{ startApplication }, { serveImageWorker }]) => startApplication(serveImageWorker))
  .catch(reportUncaughtException);
