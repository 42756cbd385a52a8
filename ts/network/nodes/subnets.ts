import groupBy from 'lodash/groupBy.js';
import sample from 'lodash/sample.js';
import type { Snode } from './snode';

/** The /24 network of an IPv4 address. */
export function subnetOfIp(ip: string): string {
  const lastDot = ip.lastIndexOf('.');
  return lastDot < 0 ? ip : ip.slice(0, lastDot);
}

/**
 * Returns one random node of each subnet, as many times as the subnet has nodes. So a random choice from the
 * list prefers large subnets. To choose several nodes, remove all copies of each chosen one.
 */
export function getWeightedSingleSnodePerSubnet(nodes: Snode[]): Snode[] {
  const subnets = groupBy(nodes, ({ ip }) => subnetOfIp(ip));
  return Object.values(subnets).flatMap(members => {
    const chosen = sample(members)!;
    return members.map(() => chosen);
  });
}
