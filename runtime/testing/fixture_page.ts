/** The page for the runtime's own tests and measurements. It runs the code that the test sends. */

import { addAccelerator, connectPage, registerErrors, showNotification } from '../page';
import { request } from '../page/http';
import { resolveIceServers } from '../page/ice_servers';
import type { FixtureContract } from './fixture';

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
