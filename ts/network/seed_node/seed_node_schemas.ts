import { z } from '../../util/schema_validation';

const ServiceNodeFromSeedSchema = z.object({
  public_ip: z.string(),
  storage_port: z.number(),
  pubkey_ed25519: z.string(),
  pubkey_x25519: z.string(),
  /** The number of the block with which the node leaves the network; 0 if it stays. */
  requested_unlock_height: z.number(),
});

export type ServiceNodeFromSeed = z.infer<typeof ServiceNodeFromSeedSchema>;

/** Leaves out nodes without an IP address. If any node lacks a field, the whole list is invalid. */
export const ServiceNodesFromSeedSchema = z
  .array(ServiceNodeFromSeedSchema)
  .transform(nodes => nodes.filter(({ public_ip }) => public_ip && public_ip !== '0.0.0.0'));

/** A list of service nodes, as seed nodes return it. The application is shipped with such a list. */
export const ServiceNodesWithHeightSchema = z.object({
  service_node_states: ServiceNodesFromSeedSchema,
  /** The number of the blockchain's newest block when the list was made. */
  height: z.number(),
});

export const ServiceNodesResponseSchema = z.object({ result: ServiceNodesWithHeightSchema });
