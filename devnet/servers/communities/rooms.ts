/** Stores the rooms of a community server, with permissions, posts, direct messages and files. */
import type { Database } from 'better-sqlite3';
import { drawPicture } from './pictures';
import { openReactions } from './reactions';

const RECENT_POSTS = 100;
/**
 * Also tells whether a poll has reached the end: fewer posts than this mean that none are left.
 */
const POSTS_AT_ONCE = 256;

/**
 * Rooms that each server has from the start. The colours are those of the background and the disc
 * in the picture.
 */
const FIRST_ROOMS = [
  { room: ['lounge', 'Lounge', 'Sit down and talk'], colours: [0xf2a65a, 0x772f1a] },
  { room: ['kitchen', 'Kitchen', 'What do we eat tonight?'], colours: [0x8cb369, 0xf4e285] },
  { room: ['help', 'Help', 'Questions of newcomers'], colours: [0x5b8e7d, 0xf4a259] },
];

interface Rights {
  admin: boolean;
  moderator: boolean;
  visible: boolean;
}

/** The permissions of users who are not moderators. */
export interface Permissions {
  read: boolean;
  write: boolean;
  upload: boolean;
}

/**
 * The queries also return data, signature and deleted. `id` stays the same for the life of a post,
 * whereas `seqno` rises when it is deleted.
 */
export interface Post {
  id: number;
  seqno: number;
  vessa_id: string;
  posted: number;
}

/**
 * A row of the roles table, in which 1 means yes and 0 no. A banned user has a row even without
 * any rights.
 */
interface Role {
  user: string;
  admin: number;
  moderator: number;
  visible: number;
  banned: number;
}

/**
 * `image_id` is the id of a file in `room_files`, or null without a picture.
 */
export interface Room {
  token: string;
  name: string;
  description: string;
  image_id: number | null;
}

export type CommunityRooms = ReturnType<typeof openRooms>;

/**
 * Creates missing tables, adds the first rooms and returns the functions that work on them.
 * Servers with different hosts share the tables in one database, and the `host` column keeps their
 * rows apart. Some functions call others through `this`, so call them on the returned object and
 * don't detach them.
 */
export function openRooms(database: Database, host: string) {
  database.exec(`
    create table if not exists rooms (
      host text, token text, name text, description text, image_id integer, primary key (host, token));
    create table if not exists roles (host text, room text, user text, admin integer default 0,
      moderator integer default 0, visible integer default 1, banned integer default 0,
      primary key (host, room, user));
    create table if not exists posts (id integer primary key autoincrement, host text, room text,
      seqno integer, vessa_id text, posted real, data text, signature text, deleted integer default 0);
    create table if not exists letters (id integer primary key autoincrement, host text,
      posted_at real, message text, sender text, recipient text);
    create table if not exists room_files (id integer primary key autoincrement, host text, room text,
      data blob);
    create table if not exists permissions (host text, room text, read integer, write integer,
      upload integer, primary key (host, room));`);
  const all = <Row>(query: string, ...values: unknown[]) =>
    database.prepare(query).all(...values) as Row[];
  const run = (query: string, ...values: unknown[]) => database.prepare(query).run(...values);
  const reactions = openReactions(database, host);
  // Uses named parameters, so a query that contains it must be run with an object that has `host`
  // and `room`.
  const nextSeqno = `${reactions.nextSeqno('$host', '$room')}`;
  const postColumns = 'id, seqno, vessa_id, posted, data, signature, deleted';
  // The reactions depend on the user who asks, because they tell whether that user is among the
  // reactors.
  const withReactions = (posts: Post[], user: string) =>
    posts.map(post => ({ ...post, reactions: reactions.of(post.id, user) }));

  const rooms = {
    list: () =>
      all<Room>('select token, name, description, image_id from rooms where host = ?', host),

    /** Creates a room. Returns false if it exists already. */
    add: (token: string, name: string, description: string): boolean =>
      run('insert or ignore into rooms values (?, ?, ?, ?, null)', host, token, name, description)
        .changes > 0,

    change(room: string, { name, description, image }: Record<string, unknown>) {
      // A missing value becomes null, since undefined can't be bound, and coalesce then keeps the
      // stored one. With only `image` given, name and description stay. For the same reason, null
      // can't clear a field.
      run(
        `update rooms set name = coalesce(?, name), description = coalesce(?, description),
          image_id = coalesce(?, image_id) where host = ? and token = ?`,
        ...[name, description, image].map(value => value ?? null),
        host,
        room,
      );
    },

    permissionsOf: (room: string): Permissions => {
      const [row] = all<Record<keyof Permissions, number>>(
        'select read, write, upload from permissions where host = ? and room = ?',
        ...[host, room],
      );
      // A room without a row, or one that doesn't exist, allows everything.
      const { read = 1, write = 1, upload = 1 } = row ?? {};
      return { read: Boolean(read), write: Boolean(write), upload: Boolean(upload) };
    },

    setPermissions(room: string, { read, write, upload }: Permissions) {
      // The database driver can't bind booleans, so they become 1 or 0.
      const values = [read, write, upload].map(Number);
      run('insert or replace into permissions values (?, ?, ?, ?, ?)', host, room, ...values);
    },

    rolesOf: (room: string) =>
      all<Role>('select * from roles where host = ? and room = ? order by user', host, room),

    // Updates only these three columns of an existing row, so a ban survives a change of rights.
    setRights(room: string, user: string, { admin, moderator, visible }: Rights) {
      run(
        `insert into roles (host, room, user, admin, moderator, visible) values (?, ?, ?, ?, ?, ?)
          on conflict do update set admin = excluded.admin, moderator = excluded.moderator,
          visible = excluded.visible`,
        ...[host, room, user, ...[admin, moderator, visible].map(Number)],
      );
    },

    // The counterpart of setRights: it leaves the rights as they are, so lifting a ban gives a
    // moderator the old rights back. A new row gets the default rights, which are none.
    setBanned(room: string, user: string, isBanned: boolean) {
      run(
        `insert into roles (host, room, user, banned) values (?, ?, ?, ?)
          on conflict do update set banned = excluded.banned`,
        ...[host, room, user, Number(isBanned)],
      );
    },

    addPost(room: string, post: { sender: string; posted: number; data: string; sign: string }) {
      // The keys of `post` must match the names of the parameters in the query. The number is
      // computed inside the insert, so no separate query is needed to reserve it.
      const { lastInsertRowid } = run(
        `insert into posts (host, room, seqno, vessa_id, posted, data, signature)
          values ($host, $room, ${nextSeqno}, $sender, $posted, $data, $sign)`,
        { host, room, ...post },
      );
      return this.findPost(room, Number(lastInsertRowid));
    },

    // Also finds deleted posts, as their rows remain. Returns undefined if the room has no such
    // post.
    findPost: (room: string, id: number) =>
      all<Post>(
        `select ${postColumns} from posts where host = ? and room = ? and id = ?`,
        ...[host, room, id],
      )[0],

    // Returns the newest posts first and leaves out deleted ones, unlike changesSince, which goes
    // from old to new and reports deletions.
    recentPosts: (room: string, user = '') =>
      withReactions(
        all<Post>(
          `select ${postColumns} from posts where host = ? and room = ? and not deleted
            order by seqno desc limit ${RECENT_POSTS}`,
          ...[host, room],
        ),
        user,
      ),

    /**
     * Returns the posts that have changed since `seqno`. If the path contains `t=r`, also returns posts whose
     * reactions have changed.
     */
    changesSince(room: string, seqno: number, user: string, path: string): object[] {
      const posts = all<Post>(
        `select ${postColumns} from posts where host = ? and room = ? and seqno > ?
          order by seqno limit ${POSTS_AT_ONCE}`,
        ...[host, room, seqno],
      );
      const known = new Set(posts.map(({ id }) => id));
      // Reaction changes must wait for the last batch. Take posts numbered 1 to 300 and a reaction
      // change numbered 301: the first poll returns posts up to 256. With 301 added, a client that
      // continues from the highest number would miss posts 257 to 300.
      const isLast = posts.length < POSTS_AT_ONCE;
      const changes =
        isLast && path.includes('t=r') ? reactions.changedSince(room, seqno, user) : [];
      // Posts in the first list already have their current reactions, so their separate changes
      // are dropped.
      return [...withReactions(posts, user), ...changes.filter(({ id }) => !known.has(id))];
    },

    /**
     * Deletes the content of a post. Keeps its row, so that clients learn of the deletion at their next poll.
     */
    deletePost(room: string, id: number) {
      // The new number makes changesSince return the row again: with changes up to 5, deleting
      // post 2 gives it number 6. `not deleted` keeps a second deletion from raising the number
      // once more.
      run(
        `update posts set deleted = 1, data = null, signature = null, seqno = ${nextSeqno}
          where id = $id and host = $host and room = $room and not deleted`,
        { host, room, id },
      );
    },

    deletePostsOf(room: string, user: string) {
      const posts = all<{ id: number }>(
        'select id from posts where host = ? and room = ? and vessa_id = ? and not deleted',
        ...[host, room, user],
      );
      // Each post gets a number of its own, so that a poll reports every deletion.
      for (const { id } of posts) this.deletePost(room, id);
    },

    /**
     * Simulates that an old backup of the server was restored: deletes the newest posts of all rooms. Later
     * posts get the ids of the deleted ones.
     */
    restoreBackup(newestPost: number) {
      run('delete from posts where host = ? and id > ?', host, newestPost);
      // An autoincrement table continues from this counter, not from the largest id left. If posts
      // 1 to 10 are cut back to 7, the counter becomes 7 and the next post gets id 8. The maximum
      // spans all hosts because they share the ids.
      run(
        `update sqlite_sequence set seq = (select coalesce(max(id), 0) from posts) where name = 'posts'`,
      );
    },

    addLetter(letter: { posted_at: number; message: string; sender: string; recipient: string }) {
      const { lastInsertRowid } = run(
        `insert into letters (host, posted_at, message, sender, recipient)
          values ($host, $posted_at, $message, $sender, $recipient)`,
        { host, ...letter },
      );
      return { id: Number(lastInsertRowid), ...letter };
    },

    // `side` becomes a column name in the query, which can't be a bound parameter. Ids start at 1,
    // so a `since` of 0 returns everything.
    letters: (side: 'sender' | 'recipient', user: string, since: number) =>
      all<object>(
        `select id, posted_at, message, sender, recipient from letters
          where host = ? and ${side} = ? and id > ? order by id`,
        ...[host, user, since],
      ),

    // Both sides read the same rows, so the letters vanish from the senders' outboxes too. Returns
    // how many were deleted.
    clearInbox: (user: string) =>
      run('delete from letters where host = ? and recipient = ?', host, user).changes,

    addFile: (room: string, data: Buffer) =>
      Number(
        run('insert into room_files (host, room, data) values (?, ?, ?)', host, room, data)
          .lastInsertRowid,
      ),

    // The room must match as well: an id from another room gives undefined.
    findFile: (room: string, id: number) =>
      all<{ data: Buffer }>(
        'select data from room_files where host = ? and room = ? and id = ?',
        ...[host, room, id],
      )[0]?.data,

    reactions,
  };
  for (const { room, colours } of FIRST_ROOMS) {
    const [token, name, description] = room;
    // After a restart with stored state the room exists already. Skipping it keeps its changed
    // name and picture and avoids storing the picture again.
    if (!rooms.add(token, name, description)) continue;
    // The file is stored first because the room refers to it by its new id.
    rooms.change(token, { image: rooms.addFile(token, drawPicture(colours)) });
  }
  return rooms;
}
