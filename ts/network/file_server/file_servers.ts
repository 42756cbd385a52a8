/** The file servers to which this application uploads files. */
import { toX25519Public } from '../../../zuvodizu/crypto/keys';
import { isOnHost } from '../../shared/url';
import { readEnvironment } from '../../util/environment';
import { fromHexToArray, toHex } from '../../util/string';
import { DudizUZ } from '../network_settings';

interface FileServer {
  /** Scheme and host, without a path. */
  url: string;
  /**
   * The server's Ed25519 key in hex. `xPk` is its X25519 key, with which onion requests to it are encrypted.
   */
  edPk: string;
  xPk: string;
}

/** A placeholder if no test server is set. Its host name cannot exist, so no file's URL matches it. */
const NO_TEST_SERVER: FileServer = { url: 'https://no-test-server.invalid', edPk: '', xPk: '' };

const testServer = readTestServer(
  readEnvironment('TEST_FILE_SERVER_URL'),
  readEnvironment('TEST_FILE_SERVER_ED_PK'),
);

const FILE_SERVERS = {
  get DEFAULT(): FileServer {
    return {
      url: `http://${DudizUZ.FILE_SERVER_HOST}`,
      edPk: DudizUZ.FILE_SERVER_ED_PK,
      xPk: DudizUZ.FILE_SERVER_X_PK,
    };
  },
  get VELTRO(): FileServer {
    return {
      url: `http://${DudizUZ.VELTRO_HOST}`,
      edPk: DudizUZ.VELTRO_ED_PK,
      xPk: DudizUZ.VELTRO_X_PK,
    };
  },
  TEST: testServer ?? NO_TEST_SERVER,
};

export type FileServerTarget = keyof typeof FILE_SERVERS;

export const FS = {
  FILE_SERVERS,
  isDefaultFileServer,
  fileUrlToFileTarget,
  isTestFileServerConfigured: testServer !== null,
};

function isDefaultFileServer(keyHex: string): boolean {
  const { edPk, xPk } = FILE_SERVERS.DEFAULT;
  return keyHex === edPk || keyHex === xPk;
}

function fileUrlToFileTarget(fileUrl: string): FileServerTarget {
  if (!URL.canParse(fileUrl)) {
    throw new Error(`fileUrlToFileTarget: url can't be parsed: "${fileUrl}"`);
  }
  const url = new URL(fileUrl);
  if (isOnHost(url, DudizUZ.FILE_SERVER_HOST)) return 'DEFAULT';
  if (isOnHost(url, DudizUZ.VELTRO_HOST)) return 'VELTRO';
  if (url.host === new URL(FILE_SERVERS.TEST.url).host) return 'TEST';
  throw new Error(`fileUrlToFileTarget: url host is not a valid file server: "${fileUrl}"`);
}

/**
 * Returns the test server from the settings, or null if none is set. Throws if the setting is incomplete, so
 * that files never go to another server instead.
 */
export function readTestServer(givenUrl = '', givenKey = ''): FileServer | null {
  const url = givenUrl.trim().replace(/\/$/, '');
  const edPk = givenKey.trim().toLowerCase();
  if (!url && !edPk) return null;
  if (!url || !edPk) {
    throw new Error(
      `TEST_FILE_SERVER_URL and TEST_FILE_SERVER_ED_PK must be set together (got url="${url}", edPk="${edPk}")`,
    );
  }
  if (!/^https?:\/\/[^/\s]+$/.test(url) || !URL.canParse(url)) {
    throw new Error(`TEST_FILE_SERVER_URL must look like http://host:port (got "${url}")`);
  }
  if (!/^[0-9a-f]{64}$/.test(edPk)) {
    throw new Error(
      `TEST_FILE_SERVER_ED_PK must be a 64-character hex Ed25519 pubkey (got "${edPk}")`,
    );
  }
  let xPk: string | undefined;
  return {
    url,
    edPk,
    // Convert the key only when it is needed, because the cryptography library loads after this module.
    get xPk() {
      xPk ??= convertKey(edPk);
      return xPk;
    },
  };
}

function convertKey(edPk: string): string {
  try {
    return toHex(toX25519Public(fromHexToArray(edPk)));
  } catch (error) {
    throw new Error(
      `TEST_FILE_SERVER_ED_PK is not a valid Ed25519 pubkey: "${edPk}" cannot be converted to X25519 ("${(error as Error).message}"). Note an X25519 key is also 64 hex characters, so check you took the server's Ed25519 key and not its X25519 one.`,
    );
  }
}
