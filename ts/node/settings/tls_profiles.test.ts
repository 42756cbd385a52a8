/*
 * Calls the identity check of a seed profile directly with generated certificates, so no
 * connection is needed.
 */
import { X509Certificate } from 'node:crypto';
import { expect, test } from 'vitest';
import { makeCertificate } from '../../../devnet/certificate';
import { nameSeedProfile } from '../../shared/tls_profile_names';
import { makeTlsProfiles } from './tls_profiles';

test('trusts a seed node (a server that lists the service nodes) only if it has the known certificate', () => {
  const [ours, other] = [makeCertificate().cert, makeCertificate().cert];
  const profiles = makeTlsProfiles({ SEED_CERTIFICATES: { devnet: ours } });
  const profile = profiles[nameSeedProfile('devnet')];
  expect(profile).toMatchObject({ ca: ours, rejectUnauthorized: true });
  // The legacy object has the `raw` bytes and the `subject` that the check reads.
  const check = (host: string, pem: string) =>
    profile.checkServerIdentity!(host, new X509Certificate(pem).toLegacyObject() as never);
  expect(check('devnet', ours)).toBeUndefined();
  expect(check('elsewhere', ours)?.message).toContain('does not match certificate');
  // The other certificate also names "devnet", so it passes the host check and is refused for its
  // key.
  expect(check('devnet', other)?.message).toContain("The public key of 'devnet' does not match");
});
