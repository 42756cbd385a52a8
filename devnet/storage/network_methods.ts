/** Methods about the network itself, which every node answers. */
import { z } from 'zod';
import { findSwarm, listNodes } from '../context';
import { BadRequest } from '../http';
import { defineMethod, ownerId } from './method';

export const getSwarm = defineMethod({
  params: z.object({ pubkey: ownerId }),
  run: ({ pubkey }, { context }) => ({
    snodes: findSwarm(context, pubkey).map(({ snode }) => snode),
  }),
});

export const info = defineMethod({ params: z.object({}), run: () => ({}) });

/**
 * In a real network, nodes forward these requests to the blockchain on which nodes and names are registered.
 */
export const chainRequest = defineMethod({
  params: z.object({
    endpoint: z.string(),
    params: z.object({ name_hash: z.string().optional() }),
  }),
  run({ endpoint, params }, { context }) {
    switch (endpoint) {
      case 'get_service_nodes':
        return { result: listNodes(context) };
      case 'tns_resolve':
        return { result: { value: context.names.resolve(params.name_hash ?? '') ?? null } };
      default:
        throw new BadRequest(`no endpoint ${endpoint}`);
    }
  },
});
