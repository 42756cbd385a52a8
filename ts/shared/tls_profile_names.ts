/**
 * How a server's certificate is checked: pages name a profile with their request, and the main process
 * defines them.
 */

/**
 * Takes any certificate. Nodes sign their own; what protects a request to them is the encryption for
 * the node's key inside.
 */
export const snodeHttpsAgent = 'snodeHttpsAgent';

/** Takes the one certificate that the deployment gives for this seed node. */
export function nameSeedProfile(host: string): string {
  return `seed:${host}`;
}
