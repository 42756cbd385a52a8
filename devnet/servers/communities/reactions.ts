/** Stores the reactions to posts of a community. */
import type { Database } from 'better-sqlite3';

/**
 * Limits only the names listed for an emoji, not its count.
 */
const LISTED_REACTORS = 5;

/**
 * A post, by its id, and the number of the latest change to its reactions.
 */
interface Change {
  id: number;
  seqno: number;
}

/**
 * The key of `reactions` lets a user react to a post once with each emoji. `reaction_changes` has
 * one row for each post, whose key needs no room because post ids are unique across rooms. The
 * `posts` table must exist before the first change, since numbering reads it.
 */
export function openReactions(database: Database, host: string) {
  database.exec(`
    create table if not exists reactions (host text, post integer, emoji text, user text,
      primary key (host, post, emoji, user));
    create table if not exists reaction_changes (host text, room text, post integer, seqno integer,
      primary key (host, post));`);

  /**
   * Returns SQL for the next change number in a room. Changes of posts and of reactions are numbered
   * together.
   */
  const nextSeqno = (ofHost: string, ofRoom: string) => `(select coalesce(max(seqno), 0) + 1 from
    (select seqno, host, room from posts union all select seqno, host, room from reaction_changes)
    where host = ${ofHost} and room = ${ofRoom})`;

  /**
   * Runs a query that changes the reactions to a post. Returns the sequence number of the change, or 0 if
   * nothing has changed.
   */
  const change = (room: string, post: number, query: string, ...values: unknown[]): number => {
    // Repeating a reaction or removing a missing one uses up no number, so clients aren't told of
    // a change.
    if (database.prepare(query).run(host, post, ...values).changes === 0) return 0;
    // Replaces the post's earlier note. If the room's posts go up to 7 and its reaction changes up
    // to 9, the new number is 10.
    const note = `insert or replace into reaction_changes
      values (@host, @room, @post, ${nextSeqno('@host', '@room')}) returning seqno`;
    return (database.prepare(note).get({ host, room, post }) as Change).seqno;
  };

  const of = (post: number, user: string) => {
    const query = 'select emoji, user from reactions where host = ? and post = ? order by rowid';
    const rows = database.prepare(query).all(host, post) as Array<{ emoji: string; user: string }>;
    // The rows are in order of insertion and a Set keeps that order, so `index` ranks emojis by
    // their oldest remaining reaction.
    const emojis = [...new Set(rows.map(({ emoji }) => emoji))];
    return Object.fromEntries(
      emojis.map((emoji, index) => {
        const users = rows.filter(row => row.emoji === emoji).map(row => row.user);
        const reactors = users.slice(0, LISTED_REACTORS);
        // `count` and `you` use the full list: a sixth user is counted and sees `you` as true, but
        // isn't among the reactors.
        return [emoji, { index, count: users.length, you: users.includes(user), reactors }];
      }),
    );
  };

  return {
    nextSeqno,
    of,
    add: (room: string, post: number, emoji: string, user: string) =>
      change(room, post, 'insert or ignore into reactions values (?, ?, ?, ?)', emoji, user),
    remove: (room: string, post: number, emoji: string, user: string) =>
      change(
        room,
        post,
        'delete from reactions where host = ? and post = ? and emoji = ? and user = ?',
        ...[emoji, user],
      ),
    clear: (room: string, post: number, emoji: string) =>
      change(room, post, 'delete from reactions where host = ? and post = ? and emoji = ?', emoji),
    changedSince(room: string, seqno: number, user: string) {
      const query = `select post as id, seqno from reaction_changes
        where host = ? and room = ? and seqno > ? order by seqno`;
      const changes = database.prepare(query).all(host, room, seqno) as Change[];
      // Reads the reactions as they are now. A post that has lost all of them gets an empty
      // object, which tells clients to remove them.
      return changes.map(({ id, seqno: number }) => ({
        id,
        seqno: number,
        reactions: of(id, user),
      }));
    },
  };
}
