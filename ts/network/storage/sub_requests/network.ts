/** Unsigned requests that any service node answers. */
import { NO_DESTINATION, SnodeAPISubRequest } from './snode_api_sub_request';

const ACTIVE_NODES = {
  active_only: true,
  fields: { public_ip: true, storage_port: true, pubkey_x25519: true, pubkey_ed25519: true },
};

/** Looks up the swarm of any account or group. */
export class SwarmForSubRequest extends SnodeAPISubRequest<'get_swarm'> {
  constructor(readonly destination: string) {
    super('get_swarm');
  }

  async build() {
    return { method: this.method, params: { pubkey: this.destination, params: ACTIVE_NODES } };
  }

  loggingId() {
    return this.method;
  }
}

/** Asks for the node's time, which is part of every answer. */
export class NetworkTimeSubRequest extends SnodeAPISubRequest<'info'> {
  readonly destination = NO_DESTINATION;

  constructor() {
    super('info');
  }

  async build() {
    return { method: this.method, params: {} };
  }

  loggingId() {
    return this.method;
  }
}

/** Requests that a node forwards to the blockchain. */
abstract class TavreldSubRequest extends SnodeAPISubRequest<'tavreld_request'> {
  readonly destination = NO_DESTINATION;

  constructor(
    private readonly endpoint: string,
    private readonly params: object,
  ) {
    super('tavreld_request');
  }

  async build() {
    return { method: this.method, params: { endpoint: this.endpoint, params: this.params } };
  }

  loggingId() {
    return this.method;
  }
}

export class GetServiceNodesSubRequest extends TavreldSubRequest {
  constructor() {
    super('get_service_nodes', ACTIVE_NODES);
  }
}

export class TnsResolveSubRequest extends TavreldSubRequest {
  constructor(base64NameHash: string) {
    super('tns_resolve', { type: 0, name_hash: base64NameHash });
  }
}
