/** The page of the runtime's own tests and measurements: it does what the main process says. */
import type { FixtureContract } from '../fixture';
import { request } from './http';
import { resolveIceServers } from './ice_servers';
import { addAccelerator, connectPage, registerErrors, showNotification } from './index';

const connection = connectPage<FixtureContract>();
const AsyncFunction = (async () => {}).constructor as FunctionConstructor;
const page = {
  ...connection,
  request,
  resolveIceServers,
  addAccelerator,
  registerErrors,
  showNotification,
};

connection.handle('run', (code, ...args) => AsyncFunction('page', 'args', code)(page, args));
connection.handle('echo', value => value);
connection.handle('countBytes', bytes => bytes.length);
