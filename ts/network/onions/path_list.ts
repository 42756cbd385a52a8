/** The current onion paths, and how one of their nodes is replaced. */
import { getFeatureFlag } from '../../util/feature_flags';
import { logDebugWithCat } from '../../util/log_with_category';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { getRandomSnode } from '../nodes/pool';
import type { Snode } from '../nodes/snode';

/** Each the guard and its relays, in order. A changed path is a new list, never the old one changed. */
export const onionPaths: Snode[][] = [];

export function findPathWith(ed25519Key: string): Snode[] | undefined {
  return onionPaths.find(path => path.some(({ pubkey_ed25519 }) => pubkey_ed25519 === ed25519Key));
}

/** The new node comes last. When the guard goes, the node behind it becomes the first. */
export async function dropSnodeFromPath(ed25519Key: string, reason: string): Promise<void> {
  let path = findPathWith(ed25519Key);
  if (!path) {
    log.warn(`[onionPaths] ${ed25519Str(ed25519Key)} is not in any path`);
    return;
  }
  log.info(
    `[onionPaths] dropping ${ed25519Str(ed25519Key)} from path ${onionPaths.indexOf(path)} because ${reason}`,
  );
  while (path) {
    const newNode = await getRandomSnode({ snodesToExclude: path });
    // meanwhile the paths may have been built anew, or this one patched for another of its nodes
    const pathNow = findPathWith(ed25519Key);
    if (pathNow === path) {
      const kept = path.filter(({ pubkey_ed25519 }) => pubkey_ed25519 !== ed25519Key);
      onionPaths[onionPaths.indexOf(path)] = [...kept, newNode];
      logPatch(path, newNode);
      return;
    }
    path = pathNow;
  }
}

function logPatch(before: Snode[], newNode: Snode): void {
  logDebugWithCat('[onionPaths]', 'patched a path', getFeatureFlag('debugOnionPaths'), {
    before: before.map(({ pubkey_ed25519 }) => ed25519Str(pubkey_ed25519)),
    newNode: ed25519Str(newNode.pubkey_ed25519),
  });
}
