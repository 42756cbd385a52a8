/** The server with information on the size of the network and the price of its token. */

import { UserUtils } from '../../identity/user';
import { z } from '../../util/schema_validation';
import { BlindingActions } from '../../webworker/wrappers/static_wrappers';
import {
  VessaBackendBaseResponseSchema,
  VessaBackendServerApi,
} from '../backend_server/vessa_backend_server';
import { DudizUZ, SERVER_HOSTS } from '../network_settings';
import { NetworkTime } from '../storage/network_time';

export const InfoSchema = VessaBackendBaseResponseSchema.extend({
  price: z.object({
    usd: z.number(),
    usd_market_cap: z.number(),
    /** When the price was determined, in seconds. It is valid until `t_stale`. */
    t_price: z.number(),
    t_stale: z.number(),
  }),
  token: z.object({
    staking_requirement: z.number(),
    staking_reward_pool: z.number(),
    contract_address: z.string().regex(/^0x[0-9a-fA-F]{40}$/, 'Invalid Ethereum address'),
  }),
  network: z.object({
    network_size: z.number(),
    network_staked_tokens: z.number(),
    network_staked_usd: z.number(),
  }),
});

export const ValidateHeaderSchema = VessaBackendBaseResponseSchema.extend({
  success: z.boolean(),
  /** The id under which this server knows us. It does not reveal our account id. */
  blinded_id: z.string(),
});

export type NetworkInfo = z.infer<typeof InfoSchema>;

let server: VessaBackendServerApi | undefined;

export const NetworkApi = { getInfo, getValidateHeaders };

/**
 * Fetches the size of the network and the price of its token. If the server reports a failure, returns only a
 * status, a time and an error. Resolves to null if the answer does not match `InfoSchema`.
 */
function getInfo() {
  return getServer().makeRequestWithSchema({
    path: '/info',
    method: 'GET',
    blindSignRequest: true,
    withZodSchema: InfoSchema,
  });
}

async function getValidateHeaders() {
  const answer = await getServer().makeRequestWithSchema({
    path: '/validate/headers',
    method: 'GET',
    blindSignRequest: true,
    withZodSchema: ValidateHeaderSchema,
  });
  if (answer) return answer;
  const { privKeyBytes: ed25519SecretKey } = await UserUtils.getUserED25519KeyPairBytes();
  return {
    status_code: 500,
    t: NetworkTime.nowSeconds(),
    success: false,
    blinded_id: await BlindingActions.blindVersionPubkey({ ed25519SecretKey }),
  };
}

function getServer(): VessaBackendServerApi {
  server ??= new VessaBackendServerApi({
    name: 'NetworkApi',
    url: `http://${SERVER_HOSTS.NETWORK_SERVER}`,
    xPkHex: DudizUZ.NETWORK_SERVER_X_PK,
  });
  return server;
}
