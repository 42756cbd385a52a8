import { getOurPubKeyStrFromStorage } from '../../../data/storage';
import { missingCaseError } from '../../../util/missing_case_error';
import { ed25519Str } from '../../../util/string';
import { SnodeNamespace, type SnodeNamespaces } from '../namespaces';
import type { BuiltSnodeSubRequest } from './snode_api_sub_request';

/** A short name of the request for log lines. */
export function builtRequestToLoggingId({ method, params }: BuiltSnodeSubRequest): string {
  const { pubkey = '', namespace = 0 } = params as {
    pubkey?: string;
    namespace?: SnodeNamespaces | 'all';
  };
  // Don't require an account here, because swarms are also looked up before there is one.
  const owner = pubkey === getOurPubKeyStrFromStorage() ? 'us' : ed25519Str(pubkey);
  switch (method) {
    case 'info':
    case 'tavreld_request':
      return method;
    case 'delete':
    case 'expire':
    case 'get_expiries':
    case 'get_swarm':
    case 'revoke_subaccount':
    case 'unrevoke_subaccount':
      return `${method}-${owner}`;
    case 'delete_all':
    case 'retrieve':
    case 'store':
      return `${method}-${owner}-${namespace === 'all' ? namespace : SnodeNamespace.toRole(namespace)}`;
    default:
      throw missingCaseError(method satisfies never);
  }
}
