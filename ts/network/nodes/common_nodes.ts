import type { Snode } from './snode';

/**
 * The nodes that stand in at least `fewest` of the lists. A node counts only with its keys: who could change
 * them in one answer would read all our requests.
 */
export function findCommonNodes(lists: Snode[][], fewest: number): Snode[] {
  const byText = lists.map(nodes => new Map(nodes.map(node => [toText(node), node])));
  const all = new Map(byText.flatMap(nodes => [...nodes]));
  return [...all]
    .filter(([text]) => byText.filter(nodes => nodes.has(text)).length >= fewest)
    .map(([, node]) => node);
}

function toText({ ip, port, pubkey_x25519, pubkey_ed25519 }: Snode): string {
  return [ip, port, pubkey_x25519, pubkey_ed25519].join();
}
