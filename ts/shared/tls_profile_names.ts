/**
 * The names of TLS profiles. A page selects one with an HTTP request. The main process defines how each of
 * them checks the server's certificate.
 */

/**
 * Accepts any certificate, since nodes sign their own. The content of these requests is encrypted for the
 * node's key anyway.
 */
export const snodeHttpsAgent = 'snodeHttpsAgent';

/** Returns the name of the profile that only accepts this seed node's certificate from the deployment. */
export function nameSeedProfile(host: string): string {
  return `seed:${host}`;
}
