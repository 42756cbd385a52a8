/** Groups statuses by author, and describes their age, which is in English in every language. */
import groupBy from 'lodash/groupBy.js';
import { tr } from '../../localization/locale_tools';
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

/** Groups statuses by author, the author of the newest one first. Returns our own statuses separately. */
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

export const hasFailed = ({ state }: StatusRow): boolean => state === 'failed';

/** Returns "Failed to send" or "Sending" if one of the statuses is not sent, otherwise an empty text. */
export function describeUnsent(posts: StatusRow[]): string {
  if (posts.some(hasFailed)) return tr('messageStatusFailedToSend');
  return posts.some(post => post.state === 'sending') ? tr('sending') : '';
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
