/** Returns the size of the network, and a made-up price of its token. */
import type { Context } from '../context';
import type { Handler } from './onion_server';
import { findSigner } from './signed_request';

const STAKE = 25_000;
const PRICE_USD = 0.04;
const TOKENS = 80_000_000;
const PRICE_LIFETIME_SECONDS = 300;

export function makeInformationServer({ clock, nodes }: Pick<Context, 'clock' | 'nodes'>): Handler {
  return request => {
    // Answers carry whole seconds, while `findSigner` takes the clock's milliseconds.
    const t = Math.floor(clock() / 1000);
    const signer = findSigner(request, clock());
    // `path` has no query, so parameters do not affect which case is chosen.
    switch (`${request.method} ${request.path}`) {
      case 'GET /validate/headers': {
        // The key is repeated as it was sent, even if the signature is wrong. This page reports
        // that through `success` with status 200, whereas `/info` refuses with 401.
        const blinded_id = request.headers['x-fs-pubkey'] ?? '';
        return { code: 200, body: { status_code: 200, t, success: signer !== null, blinded_id } };
      }
      case 'GET /info':
        if (!signer) return { code: 401, body: { status_code: 401, t, error: 'not signed' } };
        return { code: 200, body: { status_code: 200, t, ...describe(nodes.length, t) } };
      default:
        return { code: 404, body: { status_code: 404, t, error: 'no such page' } };
    }
  };
}

/**
 * With 20 nodes, 20 * 25,000 = 500,000 tokens are staked, worth 20,000 USD at 0.04 each. The price
 * counts as stale 300 seconds after `t`.
 */
function describe(nodeCount: number, t: number) {
  return {
    price: {
      usd: PRICE_USD,
      usd_market_cap: PRICE_USD * TOKENS,
      t_price: t,
      t_stale: t + PRICE_LIFETIME_SECONDS,
    },
    token: {
      staking_requirement: STAKE,
      staking_reward_pool: TOKENS / 2,
      contract_address: `0x${'de'.repeat(20)}`,
    },
    network: {
      network_size: nodeCount,
      network_staked_tokens: nodeCount * STAKE,
      network_staked_usd: nodeCount * STAKE * PRICE_USD,
    },
  };
}
