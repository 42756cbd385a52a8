import { findSwarm } from '../context';
import type { Place } from './method';

/**
 * Returns the answer to a change of a swarm. It contains a signed entry of each node. `describe` returns the
 * entry of one node and the text to sign. The fault `withhold` only affects the node's own entry.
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
