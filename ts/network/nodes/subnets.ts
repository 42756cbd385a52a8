import groupBy from 'lodash/groupBy.js';
import sample from 'lodash/sample.js';
import type { Snode } from './snode';

/** The /24 network of an IPv4 address. */
export function subnetOfIp(ip: string): string {
  const lastDot = ip.lastIndexOf('.');
  return lastDot < 0 ? ip : ip.slice(0, lastDot);
}

/**
 * As many entries as there are nodes, but each subnet is there with one of its nodes only. Thus a draw
 * picks large subnets as often as they deserve, and taking a node out takes out its whole subnet.
 */
export function getWeightedSingleSnodePerSubnet(nodes: Snode[]): Snode[] {
  const subnets = groupBy(nodes, ({ ip }) => subnetOfIp(ip));
  return Object.values(subnets).flatMap(members => {
    const chosen = sample(members)!;
    return members.map(() => chosen);
  });
}
