/** What a community server keeps: its rooms, who may do what there, posts, letters and files. */
import type { Database } from 'better-sqlite3';

const RECENT_POSTS = 100;
const POSTS_AT_ONCE = 256;

const FIRST_ROOMS = [
  ['lounge', 'Lounge', 'Sit down and talk'],
  ['kitchen', 'Kitchen', 'What do we eat tonight?'],
  ['help', 'Help', 'Questions of newcomers'],
];

export interface Rights {
  admin: boolean;
  moderator: boolean;
  visible: boolean;
}

interface Role {
  user: string;
  admin: number;
  moderator: number;
  visible: number;
  banned: number;
}

export interface Room {
  token: string;
  name: string;
  description: string;
  image_id: number | null;
}

export type CommunityRooms = ReturnType<typeof openRooms>;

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
      data blob);`);
  for (const room of FIRST_ROOMS) {
    database.prepare('insert or ignore into rooms values (?, ?, ?, ?, null)').run(host, ...room);
  }
  const all = <Row>(query: string, ...values: unknown[]) =>
    database.prepare(query).all(...values) as Row[];
  const run = (query: string, ...values: unknown[]) => database.prepare(query).run(...values);
  const nextSeqno = `(select coalesce(max(seqno), 0) + 1 from posts where host = $host and room = $room)`;
  const postColumns = 'id, seqno, vessa_id, posted, data, signature, deleted';

  return {
    list: () =>
      all<Room>('select token, name, description, image_id from rooms where host = ?', host),

    change(room: string, { name, description, image }: Record<string, unknown>) {
      run(
        `update rooms set name = coalesce(?, name), description = coalesce(?, description),
          image_id = coalesce(?, image_id) where host = ? and token = ?`,
        ...[name, description, image].map(value => value ?? null),
        host,
        room,
      );
    },

    rolesOf: (room: string) =>
      all<Role>('select * from roles where host = ? and room = ? order by user', host, room),

    setRights(room: string, user: string, { admin, moderator, visible }: Rights) {
      run(
        `insert into roles (host, room, user, admin, moderator, visible) values (?, ?, ?, ?, ?, ?)
          on conflict do update set admin = excluded.admin, moderator = excluded.moderator,
          visible = excluded.visible`,
        ...[host, room, user, ...[admin, moderator, visible].map(Number)],
      );
    },

    setBanned(room: string, user: string, isBanned: boolean) {
      run(
        `insert into roles (host, room, user, banned) values (?, ?, ?, ?)
          on conflict do update set banned = excluded.banned`,
        ...[host, room, user, Number(isBanned)],
      );
    },

    addPost(room: string, post: { sender: string; posted: number; data: string; sign: string }) {
      const { lastInsertRowid } = run(
        `insert into posts (host, room, seqno, vessa_id, posted, data, signature)
          values ($host, $room, ${nextSeqno}, $sender, $posted, $data, $sign)`,
        { host, room, ...post },
      );
      return this.findPost(room, Number(lastInsertRowid));
    },

    findPost: (room: string, id: number) =>
      all<{ id: number; vessa_id: string }>(
        `select ${postColumns} from posts where host = ? and room = ? and id = ?`,
        ...[host, room, id],
      )[0],

    recentPosts: (room: string) =>
      all<object>(
        `select ${postColumns} from posts where host = ? and room = ? and not deleted
          order by seqno desc limit ${RECENT_POSTS}`,
        ...[host, room],
      ),

    postsSince: (room: string, seqno: number) =>
      all<object>(
        `select ${postColumns} from posts where host = ? and room = ? and seqno > ?
          order by seqno limit ${POSTS_AT_ONCE}`,
        ...[host, room, seqno],
      ),

    /** The row stays, so that others hear of it. */
    deletePost(room: string, id: number) {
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
      for (const { id } of posts) this.deletePost(room, id);
    },

    addLetter(letter: { posted_at: number; message: string; sender: string; recipient: string }) {
      const { lastInsertRowid } = run(
        `insert into letters (host, posted_at, message, sender, recipient)
          values ($host, $posted_at, $message, $sender, $recipient)`,
        { host, ...letter },
      );
      return { id: Number(lastInsertRowid), ...letter };
    },

    letters: (side: 'sender' | 'recipient', user: string, since: number) =>
      all<object>(
        `select id, posted_at, message, sender, recipient from letters
          where host = ? and ${side} = ? and id > ? order by id`,
        ...[host, user, since],
      ),

    clearInbox: (user: string) =>
      run('delete from letters where host = ? and recipient = ?', host, user).changes,

    addFile: (room: string, data: Buffer) =>
      Number(
        run('insert into room_files (host, room, data) values (?, ?, ?)', host, room, data)
          .lastInsertRowid,
      ),

    findFile: (room: string, id: number) =>
      all<{ data: Buffer }>(
        'select data from room_files where host = ? and room = ? and id = ?',
        ...[host, room, id],
      )[0]?.data,
  };
}
