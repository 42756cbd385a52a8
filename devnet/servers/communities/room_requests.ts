/*
 * Decides what a user may do in one room and carries it out on the stored rooms. answerInRoom
 * splits the path, finds the room and the user's role, and turns away banned users before anything
 * else. It then derives the rights and picks the action by method and path part. The caller must
 * have verified the user already; only the signature of a new post is checked here.
 */
import type { ServerAnswer } from '../onion_server';
import type { CommunityRooms } from './rooms';
import { isPostSignedBy } from './signer';

export interface SubRequest {
  method: string;
  path: string;
  // biome-ignore lint/suspicious/noExplicitAny: every request has a body of its own
  json?: any;
  bytes?: Buffer | null;
}

/**
 * These three objects are shared by all answers that use them, so their contents must not be
 * modified.
 */
const OK: ServerAnswer = { code: 200, body: {} };
const FORBIDDEN: ServerAnswer = { code: 403, body: {} };
const NOT_FOUND: ServerAnswer = { code: 404, body: {} };

/** Answers a request about a room. `now` is in seconds. */
export function answerInRoom(
  rooms: CommunityRooms,
  { method, path, json, bytes }: SubRequest,
  user: string,
  now: number,
): ServerAnswer {
  // "/room/lounge/messages/since/42?t=r" gives token "lounge", part "messages", id "since" and
  // last "42". For "/room/lounge" the part is empty, which leads to the cases that end in a space.
  const [, , token, part = '', id, last] = path.split(/[/?]/);
  const room = rooms.list().find(other => other.token === token);
  if (!room) return NOT_FOUND;
  const roles = rooms.rolesOf(token);
  const role = roles.find(other => other.user === user);
  if (role?.banned) return FORBIDDEN;
  const isModerator = Boolean(role?.admin || role?.moderator);
  const everything = { read: true, write: true, upload: true };
  // Admins and moderators keep all rights even if the room's permissions deny them to others.
  const rights = isModerator ? everything : rooms.permissionsOf(token);

  switch (`${method} ${part}`) {
    case 'GET ':
      return { code: 200, body: room };
    case 'PUT ':
      if (!role?.admin) return FORBIDDEN;
      rooms.change(token, json);
      return OK;
    case 'GET pollInfo': {
      const details = { ...room, ...listStaff(roles) };
      return { code: 200, body: { token, active_users: 1, ...rights, details } };
    }
    case 'GET messages': {
      if (!rights.read) return FORBIDDEN;
      // Any other word than "since", or none, gets the newest posts.
      if (id !== 'since') return { code: 200, body: rooms.recentPosts(token, user) };
      return { code: 200, body: rooms.changesSince(token, Number(last), user, path) };
    }
    case 'POST message': {
      if (!rights.write) return FORBIDDEN;
      const { data, signature } = json;
      // The signature covers the decoded bytes, while the base64 text is stored as it came.
      const isSigned = isPostSignedBy(
        user,
        Buffer.from(data, 'base64'),
        Buffer.from(signature, 'base64'),
      );
      if (!isSigned) return { code: 400, body: {} };
      const post = { sender: user, posted: now, data, sign: signature };
      return { code: 201, body: rooms.addPost(token, post) };
    }
    case 'DELETE message': {
      const post = rooms.findPost(token, Number(id));
      if (!post) return NOT_FOUND;
      // Authors may delete their own posts, moderators those of others. Deleting a post twice is
      // answered with OK and changes nothing.
      if (!isModerator && post.vessa_id !== user) return FORBIDDEN;
      rooms.deletePost(token, post.id);
      return OK;
    }
    case 'DELETE all':
      // Here `id` is the user whose posts are deleted, not a post.
      if (!isModerator && id !== user) return FORBIDDEN;
      rooms.deletePostsOf(token, id);
      return OK;
    case 'PUT reaction':
      if (!rooms.findPost(token, Number(id))) return NOT_FOUND;
      // For "/room/lounge/reaction/12/x", `id` is 12 and `last` is the emoji "x". The store
      // returns 0 for a repeated reaction, so `added` is then false.
      return { code: 200, body: { added: rooms.reactions.add(token, Number(id), last, user) > 0 } };
    case 'DELETE reaction': {
      const removed = rooms.reactions.remove(token, Number(id), last, user) > 0;
      return { code: 200, body: { removed } };
    }
    case 'DELETE reactions':
      if (!isModerator) return FORBIDDEN;
      // The number is 0 if nobody had reacted with this emoji.
      return { code: 200, body: { seqno: rooms.reactions.clear(token, Number(id), last) } };
    case 'POST file':
      if (!rights.upload) return FORBIDDEN;
      return bytes?.length
        ? { code: 201, body: { id: rooms.addFile(token, bytes) } }
        : { code: 400, body: {} };
    case 'GET file': {
      const file = rooms.findFile(token, Number(id));
      return file ? { code: 200, body: file } : NOT_FOUND;
    }
    default:
      return NOT_FOUND;
  }
}

function listStaff(roles: ReturnType<CommunityRooms['rolesOf']>) {
  // The database stores flags as integers, hence the comparison of `visible` with 1 and 0. A user
  // with both rights is in both lists.
  const list = (right: 'admin' | 'moderator', visible: number) =>
    roles.filter(role => role[right] && role.visible === visible).map(({ user }) => user);
  return {
    admins: list('admin', 1),
    hidden_admins: list('admin', 0),
    moderators: list('moderator', 1),
    hidden_moderators: list('moderator', 0),
  };
}
