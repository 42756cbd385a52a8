import type { Snode } from './snode';

/**
 * Returns the nodes that are in at least `fewest` of the lists, with the same keys. If we used a wrong key
 * from a single answer, an attacker could read our requests.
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
