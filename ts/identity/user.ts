/** Our account id, keys and profile. */
import { SettingsKey } from '../data/settings_key';
import { getOurPubKeyStrFromStorage, Storage } from '../data/storage';
import { PubKey } from '../shared/pub_key';
import { toHex } from '../util/string';
import { UserConfigWrapperActions } from '../webworker/wrappers/user_config';
import type { IdentityKeyPair } from './identity_keys';
import { OutgoingUserProfile } from './outgoing_user_profile';

const SEED_BYTES = 32;
export const DEFAULT_DISPLAY_NAME = 'Anonymous';

/**
 * The formats of stored bytes. JSON turns bytes into an object such as `{"0": 7, "1": 9}`. Older versions
 * also wrote lists.
 */
type StoredBytes = Uint8Array | ArrayBuffer | Record<string, number> | number[];

interface StoredIdentity {
  pubKey: StoredBytes;
  privKey: StoredBytes;
  ed25519KeyPair?: { publicKey?: StoredBytes; privateKey?: StoredBytes };
}

export const UserUtils = {
  getOurPubKeyStrFromCache,
  getOurPubKeyFromCache,
  isUsFromCache,
  getIdentityKeyPair,
  getUserED25519KeyPairBytes,
  getUserED25519KeyPair,
  getUserEd25519Seed,
  getOurProfile,
};

function getOurPubKeyStrFromCache(): string {
  const accountId = getOurPubKeyStrFromStorage();
  if (!accountId) throw new Error('ourNumber is not set');
  return accountId;
}

function getOurPubKeyFromCache(): PubKey {
  return PubKey.cast(getOurPubKeyStrFromCache());
}

function isUsFromCache(id: string | PubKey): boolean {
  if (!id) throw new Error('pubKey is not set');
  return (id instanceof PubKey ? id.key : id) === getOurPubKeyStrFromCache();
}

/**
 * Reads our keys from the settings. Not cached, because another account may have been restored since the last
 * call.
 */
async function getIdentityKeyPair(): Promise<IdentityKeyPair | undefined> {
  const stored = Storage.get<StoredIdentity>(SettingsKey.identityKey);
  return (
    stored && {
      pubKey: toBytes(stored.pubKey),
      privKey: toBytes(stored.privKey),
      ed25519KeyPair: {
        publicKey: toBytes(stored.ed25519KeyPair?.publicKey),
        privateKey: toBytes(stored.ed25519KeyPair?.privateKey),
      },
    }
  );
}

async function getUserED25519KeyPairBytes() {
  const keys = (await getIdentityKeyPair())?.ed25519KeyPair;
  if (!keys?.publicKey.length || !keys.privateKey.length) {
    throw new Error('getUserED25519KeyPairBytes: user has no keypair');
  }
  return { pubKeyBytes: keys.publicKey, privKeyBytes: keys.privateKey };
}

/** Returns our Ed25519 keys in hex: the public one and the secret one. */
async function getUserED25519KeyPair(): Promise<{ pubKey: string; privKey: string }> {
  const { pubKeyBytes, privKeyBytes } = await getUserED25519KeyPairBytes();
  return { pubKey: toHex(pubKeyBytes), privKey: toHex(privKeyBytes) };
}

async function getUserEd25519Seed(): Promise<Uint8Array> {
  const { privKeyBytes } = await getUserED25519KeyPairBytes();
  return privKeyBytes.slice(0, SEED_BYTES);
}

/** Returns the profile that we send with messages. */
async function getOurProfile(): Promise<OutgoingUserProfile> {
  const [name, updatedAtSeconds, profilePic] = await Promise.all([
    UserConfigWrapperActions.getName(),
    UserConfigWrapperActions.getProfileUpdatedSeconds(),
    UserConfigWrapperActions.getProfilePic(),
  ]);
  return new OutgoingUserProfile({
    displayName: name || DEFAULT_DISPLAY_NAME,
    updatedAtSeconds,
    profilePic,
  });
}

function toBytes(stored: StoredBytes | undefined): Uint8Array {
  if (stored instanceof Uint8Array || stored instanceof ArrayBuffer) return new Uint8Array(stored);
  // JavaScript lists numeric property names in ascending order, so the bytes keep their order.
  return Uint8Array.from(Object.values(stored ?? {}));
}
