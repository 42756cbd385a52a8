/**
 * What was posted while the answer got lost is posted again, and then the server has it twice, under two
 * ids. The first one counts, also when they come with different polls.
 */
import type { PostMark } from '../../../../shared/community_records';

/** More than come while somebody posts again. */
const REMEMBERED = 50;

/** `getMark` tells two posts apart. */
export function dropRepeats<Post extends { id: number }>(
  posts: Post[],
  getMark: (post: Post) => string,
  known: PostMark[] = [],
): { fresh: Post[]; marks: PostMark[] } {
  const ids = new Map(known.map(({ id, mark }) => [mark, id]));
  const fresh = posts.filter(post => {
    const mark = getMark(post);
    if (!ids.has(mark)) ids.set(mark, post.id);
    return ids.get(mark) === post.id;
  });
  return { fresh, marks: Array.from(ids, ([mark, id]) => ({ id, mark })).slice(-REMEMBERED) };
}
