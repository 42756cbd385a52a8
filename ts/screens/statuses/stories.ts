/** Groups statuses by author and describes their age. The texts are English in every language. */
import groupBy from 'lodash/groupBy.js';
import type { StatusRow } from '../../messaging/statuses/store';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { clock } from '../common/chat_texts';

/** All statuses of one author, the oldest first. */
export interface AuthorStory {
  author: string;
  posts: StatusRow[];
  allViewed: boolean;
  latest: number;
}

/** Sorts authors by their newest status. Returns ours separately. */
export function groupStories(rows: StatusRow[], me: string) {
  const stories = Object.entries(groupBy(rows, row => row.author)).map(
    ([author, posts]): AuthorStory => ({
      author,
      posts,
      allViewed: posts.every(post => post.viewed),
      latest: Math.max(...posts.map(post => post.ts)),
    }),
  );
  return {
    mine: stories.find(story => story.author === me),
    others: stories.filter(story => story.author !== me).sort((a, b) => b.latest - a.latest),
  };
}

export function updateTime(time: number, now = NetworkTime.now()): string {
  const age = now - time;
  if (age < DURATION.MINUTES) return 'Just now';
  if (age < DURATION.HOURS) {
    const minutes = Math.floor(age / DURATION.MINUTES);
    return minutes === 1 ? '1 minute ago' : `${minutes} minutes ago`;
  }
  const isToday = new Date(time).toDateString() === new Date(now).toDateString();
  return `${isToday ? 'Today' : 'Yesterday'}, ${clock(time)}`;
}
