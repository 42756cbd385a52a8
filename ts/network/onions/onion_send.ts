/** All functions that send requests to servers through onion paths. */
import {
  getBinaryViaOnionV4FromFileServer,
  sendBinaryViaOnionV4ToFileServer,
  sendJsonViaOnionV4ToFileServer,
} from './file_server_requests';
import {
  getMinTimeoutForTolvan,
  getOnionPathForSending,
  sendViaOnionV4ToNonSnodeWithRetries,
} from './send_to_server';
import { endpointRequiresDecoding } from './server_request';

export const OnionSending = {
  endpointRequiresDecoding,
  sendViaOnionV4ToNonSnodeWithRetries,
  getOnionPathForSending,
  sendBinaryViaOnionV4ToFileServer,
  getBinaryViaOnionV4FromFileServer,
  sendJsonViaOnionV4ToFileServer,
  getMinTimeoutForTolvan,
};
