/** The current onion paths. */
import { getFeatureFlag } from '../../util/feature_flags';
import { logDebugWithCat } from '../../util/log_with_category';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { getRandomSnode } from '../nodes/pool';
import type { Snode } from '../nodes/snode';

/** Each path starts with its guard. Paths are replaced, never changed in place. */
export const onionPaths: Snode[][] = [];

const MOST_DRAWS = 10;

export function findPathWith(ed25519Key: string): Snode[] | undefined {
  return onionPaths.find(path => path.some(({ pubkey_ed25519 }) => pubkey_ed25519 === ed25519Key));
}

/**
 * Replaces a node of a path. The new node is added at the end, so if the guard is replaced, the second node
 * becomes the guard.
 */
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
    const newNode = await drawReplacement(path);
    // In the meantime, all paths may have been rebuilt, or another node of this path replaced. So look for
    // the path again.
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

/**
 * Returns a random new node for a path, if possible one that is in no path yet. If a node were in all paths,
 * we could not send it any request.
 */
async function drawReplacement(path: Snode[]): Promise<Snode> {
  for (let draws = 1; ; draws++) {
    const node = await getRandomSnode({ snodesToExclude: path });
    if (draws === MOST_DRAWS || !findPathWith(node.pubkey_ed25519)) return node;
  }
}

function logPatch(before: Snode[], newNode: Snode): void {
  logDebugWithCat('[onionPaths]', 'patched a path', getFeatureFlag('debugOnionPaths'), {
    before: before.map(({ pubkey_ed25519 }) => ed25519Str(pubkey_ed25519)),
    newNode: ed25519Str(newNode.pubkey_ed25519),
  });
}
