/** The main process: what has to be in place before anything else may fail. */
import '../node/settings/environment_file';
import { showErrorBox } from '../../runtime';
import { addHandler, reportUncaughtException } from '../node/global_errors';
import { takeOverConsole } from '../node/logs/main_logger';

takeOverConsole();
addHandler(showErrorBox);
// loaded apart, since its modules read the configuration files
Promise.all([
  import('../node/application'),
  import('../webworker/workers/node/image/serve_image_worker'),
])
  .then(([{ startApplication }, { serveImageWorker }]) => startApplication(serveImageWorker))
  .catch(reportUncaughtException);
