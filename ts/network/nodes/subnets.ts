import groupBy from 'lodash/groupBy.js';
import sample from 'lodash/sample.js';
import type { Snode } from './snode';

/** The /24 network of an IPv4 address. */
export function subnetOfIp(ip: string): string {
  const lastDot = ip.lastIndexOf('.');
  return lastDot < 0 ? ip : ip.slice(0, lastDot);
}

/**
 * Replaces all nodes of a subnet by copies of one of them, chosen at random. The list keeps its length, so
 * large subnets are still chosen more often. To choose nodes of different subnets, remove all copies of each
 * chosen node.
 */
export function getWeightedSingleSnodePerSubnet(nodes: Snode[]): Snode[] {
  const subnets = groupBy(nodes, ({ ip }) => subnetOfIp(ip));
  return Object.values(subnets).flatMap(members => {
    const chosen = sample(members)!;
    return members.map(() => chosen);
  });
}
