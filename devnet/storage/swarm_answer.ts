import { findSwarm } from '../context';
import type { Place } from './method';

/**
 * A change of a swarm is answered by all of its nodes, each with its own signature. `describe` returns one
 * node's entry and the text that it signs. A node withholds hashes only from its own entry.
 */
export function answerForSwarm(
  owner: string,
  method: string,
  { context, node }: Place,
  describe: (isWithheld: (hash: string) => boolean) => { entry: object; text: string },
) {
  const areAllForged =
    context.faults.take('badSignatures', node.key, [method])?.badSignatures === 'all';
  const entries = findSwarm(context, owner).map(member => {
    if (!member.isRunning) {
      return [member.key, { failed: true, code: 502, reason: 'node not reachable' }];
    }
    const { entry, text } = describe(member.withholds(method));
    const isForged = areAllForged || context.faults.take('badSignatures', member.key, [method]);
    return [member.key, { ...entry, signature: member.sign(isForged ? `${text} or not` : text) }];
  });
  return { swarm: Object.fromEntries(entries) };
}
