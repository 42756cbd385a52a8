/**
 * Drops repeated posts. If the response to a post gets lost, the author's device sends the post again, and
 * the server then has it twice, with different ids.
 */
import type { PostMark } from '../../../../shared/community_records';

/** New posts are compared with this many earlier ones. A copy normally arrives soon after the original. */
const REMEMBERED = 50;

/**
 * Drops posts that are copies of earlier ones, and returns the others as `fresh`. `getMark` has to return the
 * same text for a post and its copy. Pass the returned `marks` as `known` next time.
 */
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
