/** A server with rooms that anybody may join. All requests except the list of rooms must be signed. */
import type { Context } from '../../context';
import type { Identity } from '../../identity';
import type { Handler, ServerAnswer } from '../onion_server';
import { answerInRoom, type SubRequest } from './room_requests';
import type { CommunityRooms } from './rooms';
import { findCommunityUser } from './signer';

const BLINDING_REQUIRED = 'Invalid authentication: this server requires the use of blinded ids';

export interface CommunityServer {
  url: string;
  /** The server's public X25519 key, in hex. */
  key: string;
  handle: Handler;
  /** The server's features. Tests can remove some. */
  capabilities: string[];
  rooms: CommunityRooms;
}

/**
 * Builds the server around one shared `server` object. The nested functions read
 * `server.capabilities` anew for each request, so a change by a test takes effect at once.
 */
export function makeCommunityServer(
  { clock, faults }: Pick<Context, 'clock' | 'faults'>,
  host: string,
  identity: Identity,
  capabilities: string[],
  rooms: CommunityRooms,
): CommunityServer {
  const url = `http://${host}`;
  const server: CommunityServer = { url, key: identity.x25519, handle, capabilities, rooms };
  return server;

  function handle(request: Parameters<Handler>[0]): ServerAnswer {
    const { method, endpoint, path, body } = request;
    // The list of rooms must be answered before the signature is checked, as clients may ask for
    // it unsigned.
    if (method === 'GET' && path === '/rooms') return { code: 200, body: rooms.list() };
    const user = findCommunityUser(request, identity.x25519, clock());
    if (!user) return { code: 401, body: 'not signed' };
    // With the "blind" capability, only ids that start with 15 get through. Without it, the prefix
    // doesn't matter.
    if (server.capabilities.includes('blind') && !user.startsWith('15')) {
      return { code: 400, body: BLINDING_REQUIRED };
    }
    // Only a body declared as JSON is parsed. Uploaded files reach answerOne as raw bytes, and an
    // empty body leaves `json` undefined.
    const isJson = request.headers['content-type'] === 'application/json';
    const json = isJson && body?.length ? JSON.parse(String(body)) : undefined;
    if (path !== '/batch' && path !== '/sequence') {
      return answerOne({ method, path: endpoint, json, bytes: body }, user);
    }
    // The outer code is 200 even if parts have failed, because each part carries its own code.
    return { code: 200, body: answerMany(json, user, path === '/sequence') };
  }

  /** Answers several requests that were sent as one. With `isSequence`, stops at the first one that fails. */
  function answerMany(requests: SubRequest[], user: string, isSequence: boolean): ServerAnswer[] {
    const answers: ServerAnswer[] = [];
    for (const request of requests) {
      const on = [`${request.method} ${request.path}`];
      const fault = faults.take('status', host, on);
      // A status fault replaces the request, which is then not carried out. A change fault comes
      // later: the request has taken effect, and only the reported body differs.
      const answer = fault
        ? { code: fault.status, body: (fault.body ?? {}) as object }
        : answerOne(request, user);
      const lie = faults.take('change', host, on);
      answers.push(lie ? { ...answer, body: lie.change(answer.body) as object } : answer);
      // The check follows the push, so the answer that ends a sequence is returned too. If three
      // requests start with codes 200 and 404, the client gets two answers.
      if (isSequence && answer.code !== 200) break;
    }
    return answers;
  }

  function answerOne(request: SubRequest, user: string): ServerAnswer {
    const { method, path, json } = request;
    // "/inbox/since/42" gives "inbox", "since" and "42", so only letters with an id above 42 are
    // returned. Without "since", the limit is 0 and all letters qualify.
    const [, first, second, third] = path.split(/[/?]/);
    const since = second === 'since' ? Number(third) : 0;
    switch (`${method} /${first}`) {
      case 'GET /capabilities':
        return { code: 200, body: { capabilities: server.capabilities } };
      case 'GET /inbox':
        return { code: 200, body: rooms.letters('recipient', user, since) };
      case 'GET /outbox':
        return { code: 200, body: rooms.letters('sender', user, since) };
      case 'DELETE /inbox':
        return { code: 200, body: { deleted: rooms.clearInbox(user) } };
      case 'POST /inbox': {
        // The sender is the verified signer, not a value from the body. The recipient comes from
        // the path.
        const letter = { message: json.message, sender: user, recipient: second };
        return { code: 201, body: rooms.addLetter({ posted_at: clock() / 1000, ...letter }) };
      }
      case 'POST /user':
        return changeUser(second, third, json, user);
      default:
        return first === 'room'
          ? answerInRoom(rooms, request, user, clock() / 1000)
          : { code: 404, body: {} };
    }
  }

  // Serves paths such as "/user/15ab/ban", where `id` is "15ab" and `what` is "ban". Admins may
  // make every change, moderators all but those to moderator rights.
  function changeUser(id: string, what: string, json: SubRequest['json'], user: string) {
    const tokens: string[] = json.rooms;
    const mayChange = (token: string) =>
      rooms
        .rolesOf(token)
        .some(
          role => role.user === user && (role.admin || (role.moderator && what !== 'moderator')),
        );
    // All rooms are checked before the first one is changed, so a missing right in one room leaves
    // the others untouched too. An empty list passes and changes nothing.
    if (!tokens.every(mayChange)) return { code: 403, body: {} };
    for (const token of tokens) {
      if (what === 'moderator') rooms.setRights(token, id, json);
      else rooms.setBanned(token, id, what === 'ban');
    }
    return { code: 200, body: {} };
  }
}
