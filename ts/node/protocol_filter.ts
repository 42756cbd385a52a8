/**
 * Decides which files pages can load: those of the application, and two folders of the user's data.
 * Everything else is refused.
 */
import { existsSync, realpathSync } from 'node:fs';
import { extname, join, sep } from 'node:path';
import type { PageAnswer, PageRequest } from '../../runtime';
import { log } from '../util/logger';
import { describeRights } from './content_policy';

/** URLs with this path are files in the user-data folder. All others are files of the application. */
const USER_DATA = '/user-data/';
/** The only folders that pages can read. Others contain keys, messages and the browser's profile. */
const SERVED_USER_DATA = ['attachments.noindex', 'zelto-status'];

const TYPES: Record<string, string> = {
  '.css': 'text/css',
  '.gif': 'image/gif',
  '.html': 'text/html',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/** The folders with files for pages, as absolute paths without symbolic links. */
interface ServedFolders {
  pages: string;
  userData: string;
}

export function createFileHandler(folders: ServedFolders) {
  return ({ url }: Pick<PageRequest, 'url'>): PageAnswer | undefined => {
    const file = findFile(url.pathname, folders);
    if (!file) {
      log.warn(`Warning: denying request to path '${url.pathname}'`);
      return undefined;
    }
    const type = TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream';
    return { file, headers: { 'content-type': type, ...describeRights(url.pathname) } };
  };
}

/** Returns the file for a URL, or undefined if it is missing or outside the allowed folders. */
function findFile(pathname: string, { pages, userData }: ServedFolders): string | undefined {
  const path = decode(pathname);
  if (path === undefined) return undefined;
  if (!path.startsWith(USER_DATA)) return resolveWithin(pages, path);
  const [folder, ...rest] = path.slice(USER_DATA.length).split('/');
  if (!SERVED_USER_DATA.includes(folder)) return undefined;
  return resolveWithin(join(userData, folder), rest.join('/'));
}

/** Decodes the path of a URL, without its query. Encoded "?" and "#" belong to the file's name. */
function decode(pathname: string): string | undefined {
  try {
    return decodeURIComponent(pathname);
  } catch {
    return undefined;
  }
}

function resolveWithin(folder: string, path: string): string | undefined {
  const file = join(folder, path);
  const isInside = (candidate: string) => candidate.startsWith(folder + sep);
  if (!isInside(file) || !existsSync(file)) return undefined;
  const realFile = realpathSync(file);
  return isInside(realFile) ? realFile : undefined;
}
