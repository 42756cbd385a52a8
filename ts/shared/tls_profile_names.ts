/**
 * Names of TLS profiles. A profile defines how the server's certificate is checked. A page names one in each
 * request, and the main process applies it.
 */

/**
 * Accepts any certificate, since nodes sign their own. The content of these requests is encrypted for the
 * node's key anyway.
 */
export const snodeHttpsAgent = 'snodeHttpsAgent';

/**
 * Returns the name of the TLS profile for a seed node. The profile accepts only the certificate that the
 * deployment lists for this node.
 */
export function nameSeedProfile(host: string): string {
  return `seed:${host}`;
}
