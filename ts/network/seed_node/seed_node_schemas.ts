import { z } from '../../util/schema_validation';

const ServiceNodeFromSeedSchema = z.object({
  public_ip: z.string(),
  storage_port: z.number(),
  pubkey_ed25519: z.string(),
  pubkey_x25519: z.string(),
  /** chain height from which the node will be gone; 0 for one that stays */
  requested_unlock_height: z.number(),
});

export type ServiceNodeFromSeed = z.infer<typeof ServiceNodeFromSeedSchema>;

/** One record without a field spoils the list; one without an address is only left out. */
export const ServiceNodesFromSeedSchema = z
  .array(ServiceNodeFromSeedSchema)
  .transform(nodes => nodes.filter(({ public_ip }) => public_ip && public_ip !== '0.0.0.0'));

/** The form of the list that comes with the application. */
export const ServiceNodesWithHeightSchema = z.object({
  service_node_states: ServiceNodesFromSeedSchema,
  /** of the chain, when the list was made */
  height: z.number(),
});

export const ServiceNodesResponseSchema = z.object({ result: ServiceNodesWithHeightSchema });
