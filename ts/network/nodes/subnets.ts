import groupBy from 'lodash/groupBy.js';
import sample from 'lodash/sample.js';
import type { Snode } from './snode';

/** The /24 network of an IPv4 address. */
export function subnetOfIp(ip: string): string {
  const lastDot = ip.lastIndexOf('.');
  return lastDot < 0 ? ip : ip.slice(0, lastDot);
}

/**
 * Replaces each node by one randomly chosen node of its subnet. The chance to draw a subnet still depends on
 * its size, and removing a drawn node removes the whole subnet.
 */
export function getWeightedSingleSnodePerSubnet(nodes: Snode[]): Snode[] {
  const subnets = groupBy(nodes, ({ ip }) => subnetOfIp(ip));
  return Object.values(subnets).flatMap(members => {
    const chosen = sample(members)!;
    return members.map(() => chosen);
  });
}
