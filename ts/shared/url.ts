/**
 * URLs of uploaded files. The part after "#" is for the recipient and contains, for example, the key. It is
 * never sent to a server. Don't change the format, because other clients use it, too.
 */
import { getDeployment } from './start_record';

export const queryParamServerEd25519Pubkey = 'p';
export const queryParamDeterministicEncryption = 'd';
export const queryParamEncryptionKey = 'e';

type Param = readonly [name: string, value: string];

/** Writes a parameter without a value as its name alone, because other clients expect "d" and not "d=". */
export function stringifyFragmentParams(params: Iterable<Param>): string {
  return Array.from(params, ([name, value]) =>
    value ? `${name}=${encodeURIComponent(value)}` : name,
  ).join('&');
}

export function extractDetailsFromUrlFragment(url: URL) {
  const params = readFragment(url);
  const defaultServer = getDeployment();
  const namedServer = params.get(queryParamServerEd25519Pubkey);
  const serverEd25519Pk = namedServer ?? defaultServer?.FILE_SERVER_ED_PK;
  if (!serverEd25519Pk) {
    throw new Error(
      'FileFromFileServer: serverPubkey & other details are required as a fragment-query parameter for non-default file server',
    );
  }
  const profileKey = params.get(queryParamEncryptionKey) ?? undefined;
  const namesDefaultServer =
    namedServer === defaultServer?.FILE_SERVER_ED_PK ||
    namedServer === defaultServer?.FILE_SERVER_X_PK;

  return {
    serverEd25519Pk,
    deterministicEncryption: params.has(queryParamDeterministicEncryption),
    profileKey,
    urlWithoutProfileKey: withoutParams(url, [
      ...(profileKey ? [queryParamEncryptionKey] : []),
      ...(namesDefaultServer ? [queryParamServerEd25519Pubkey] : []),
    ]).href,
  };
}

/** Adds the key to the URL, unless it has one already. */
export function addProfileKeyToUrl(url: URL, keyHex: string): URL {
  const params = readFragment(url);
  if (params.get(queryParamEncryptionKey)) return url;
  params.set(queryParamEncryptionKey, keyHex);
  return withFragment(url, params);
}

export function extractLastPathSegment(url: URL): string | null {
  return url.pathname.split('/').filter(Boolean).at(-1) ?? null;
}

/**
 * Parses the URL of a file. Returns null if it is invalid or on the public community server, which is no file
 * server.
 */
export function parseFileServerUrl(text?: string | null): URL | null {
  if (!text || !URL.canParse(text)) return null;
  const url = new URL(text);
  return isOnHost(url, getDeployment()?.PUBLIC_COMMUNITY_HOST) ? null : url;
}

/** Compares the whole host name, because `ours.example.attacker.example` also contains `ours.example`. */
export function isOnHost(url: URL, host: string | undefined): boolean {
  return Boolean(host) && url.hostname === host?.toLowerCase();
}

function readFragment(url: URL): URLSearchParams {
  return new URLSearchParams(url.hash.slice(1));
}

function withFragment(url: URL, params: Iterable<Param>): URL {
  const copy = new URL(url);
  copy.hash = stringifyFragmentParams(params);
  return copy;
}

function withoutParams(url: URL, names: string[]): URL {
  if (names.length === 0) return url;
  return withFragment(
    url,
    [...readFragment(url)].filter(([name]) => !names.includes(name)),
  );
}
