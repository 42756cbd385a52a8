/** Measures painting a list of 1,000 people with avatars. */
import type {} from '../ts/screens/common/testing/member_list_page';
import type { Row } from './row';
import { withInbox } from './with_inbox';

const PEOPLE = 1_000;
const ROUNDS = 15;

export async function benchPeople(): Promise<Row[]> {
  return withInbox({ module: 'ts/screens/common/testing/member_list_page.tsx' }, async inbox => {
    // The inner function runs in the page and can't see the constants of this module, so they
    // travel as an argument. It returns two times in milliseconds, first for our list and then for
    // the bare copy.
    const [ours, bare] = await inbox.page.evaluate(
      ([people, rounds]) => window.measureMemberList(people, rounds),
      [PEOPLE, ROUNDS],
    );
    return [
      {
        what: 'paint 1,000 members with avatars',
        ours: `${ours.toFixed(0)} ms`,
        beside: `${bare.toFixed(0)} ms (a bare copy of their elements)`,
        ratio: ours / bare,
        aim: 2,
      },
    ];
  });
}
