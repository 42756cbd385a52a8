import type { Faults } from './faults';
import type { Answer } from './http';
import type { NameRegistry } from './names';
import type { LoggedRequest } from './request_log';
import type { MessageStore } from './storage/message_store';

/** The address and keys of a node, as clients get them. */
export interface Snode {
  ip: string;
  port: number;
  pubkey_x25519: string;
  pubkey_ed25519: string;
}

/** The members of a service node that the rest of the local network uses. */
export interface NetworkNode {
  readonly context: Context;
  readonly snode: Snode;
  readonly key: string;
  /** Whether the seed node and the other nodes include this node in their lists of nodes. */
  isListed: boolean;
  readonly isRunning: boolean;
  start(): Promise<void>;
  stop(): Promise<void>;
  /** Restarts the node at a new address. */
  move(): Promise<void>;
  receive(frame: Buffer): Promise<Answer>;
  sign(text: string): string;
  readClock(request: string): number;
  withholds(request: string): (hash: string) => boolean;
}

/** The shared state of all parts of a network. */
export interface Context {
  clock: () => number;
  nodes: NetworkNode[];
  messages: MessageStore;
  names: NameRegistry;
  faults: Faults;
  requests: LoggedRequest[];
  /**
   * The addresses of servers ("http://address:port") by host name. The last relay of an onion path looks up
   * here where to send a request.
   */
  hosts: Map<string, string>;
  /** The maximum length of all message data in one answer, in characters. */
  answerSize: number;
}

const SWARM_SIZE = 5;
const BLOCK_MS = 120_000;

/** Returns the nodes that store the messages of an account or group. */
export function findSwarm({ nodes }: Pick<Context, 'nodes'>, id: string): NetworkNode[] {
  const swarms = Math.max(1, Math.floor(nodes.length / SWARM_SIZE));
  const swarm = Number.parseInt(id.slice(2, 10), 16) % swarms;
  return nodes.filter((_, index) => index % swarms === swarm);
}

/** Returns the list of nodes as seed nodes send it to clients. */
export function listNodes({ nodes, clock }: Pick<Context, 'nodes' | 'clock'>) {
  return {
    service_node_states: nodes
      .filter(node => node.isListed)
      .map(({ snode }) => ({
        public_ip: snode.ip,
        storage_port: snode.port,
        pubkey_x25519: snode.pubkey_x25519,
        pubkey_ed25519: snode.pubkey_ed25519,
        requested_unlock_height: 0,
      })),
    height: Math.floor(clock() / BLOCK_MS),
  };
}
