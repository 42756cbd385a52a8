/** TLS settings for the requests of pages, which choose them by name. */
import { X509Certificate } from 'node:crypto';
import { setDefaultAutoSelectFamilyAttemptTimeout } from 'node:net';
import { checkServerIdentity } from 'node:tls';
import type { TlsProfile } from '../../../runtime/channel/http';
import type { Deployment } from '../../shared/deployment';
import { nameSeedProfile, snodeHttpsAgent } from '../../shared/tls_profile_names';
import { log } from '../../util/logger';

// Applies to all connections: if IPv6 does not connect within this time, IPv4 is tried as well.
setDefaultAutoSelectFamilyAttemptTimeout(500);

export function makeTlsProfiles({
  SEED_CERTIFICATES,
}: Pick<Deployment, 'SEED_CERTIFICATES'>): Record<string, TlsProfile> {
  const seeds = Object.entries(SEED_CERTIFICATES);
  return {
    [snodeHttpsAgent]: { rejectUnauthorized: false },
    ...Object.fromEntries(seeds.map(([host, pem]) => [nameSeedProfile(host), pin(pem)])),
  };
}

/**
 * Returns TLS options that accept only this certificate. The option `ca` alone would also accept certificates
 * that are signed by it.
 */
function pin(pem: string): TlsProfile {
  const pinned = new X509Certificate(pem);
  return {
    ca: pem,
    rejectUnauthorized: true,
    checkServerIdentity(host, certificate) {
      log.info(`seednode checkServerIdentity: ${host}`);
      const error = checkServerIdentity(host, certificate);
      if (error) return error;
      const shown = new X509Certificate(certificate.raw);
      const name = certificate.subject.CN;
      if (!shown.publicKey.equals(pinned.publicKey)) {
        return describeMismatch(`The public key of '${name}'`);
      }
      if (shown.fingerprint256 !== pinned.fingerprint256) {
        return describeMismatch(`The certificate of '${name}'`);
      }
    },
  };
}

function describeMismatch(what: string): Error {
  return new Error(`Certificate verification error: ${what} does not match our pinned fingerprint`);
}
