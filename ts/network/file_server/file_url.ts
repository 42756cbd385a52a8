import {
  extractDetailsFromUrlFragment,
  extractLastPathSegment,
  parseFileServerUrl,
  queryParamDeterministicEncryption,
  queryParamServerEd25519Pubkey,
  stringifyFragmentParams,
} from '../../shared/url';
import { type FileServerTarget, FS } from './file_servers';

type FileId = { fileId: string; fullUrl: URL } | { fileId: ''; fullUrl: null };

/** The parts of a file's URL. The URL also contains the public key of its server. */
export class FileFromFileServerDetails {
  readonly fileId: string;
  /** The whole URL, including its fragment. */
  readonly fullUrl: URL;
  readonly serverEd25519Pk: string;
  /**
   * If true, the file's key was derived from its content, so that uploading it again gives the same bytes.
   */
  readonly deterministicEncryption: boolean;

  constructor(url: string) {
    const { fileId, fullUrl } = fileServerUrlToFileId(url);
    if (!fullUrl) {
      throw new Error('DownloadFromFileServer: fileId is empty or not a file server url');
    }
    const details = extractDetailsFromUrlFragment(fullUrl);
    this.fileId = fileId;
    this.fullUrl = fullUrl;
    this.serverEd25519Pk = details.serverEd25519Pk;
    this.deterministicEncryption = details.deterministicEncryption;
  }
}

export function fileServerUrlToFileId(url?: string): FileId {
  const fullUrl = parseFileServerUrl(url);
  const fileId = fullUrl && extractLastPathSegment(fullUrl);
  return fileId ? { fileId, fullUrl } : { fileId: '', fullUrl: null };
}

/**
 * Builds the URL of an uploaded file. It contains the key of its server, unless that is the default server.
 */
export function buildFileUrl(target: FileServerTarget, fileId: string): string {
  const { url, edPk } = FS.FILE_SERVERS[target];
  const fragment = stringifyFragmentParams([
    ...(target === 'DEFAULT' ? [] : [[queryParamServerEd25519Pubkey, edPk] as const]),
    [queryParamDeterministicEncryption, ''],
  ]);
  return `${url}/file/${fileId}#${fragment}`;
}
