/** Measures painting a list of 1,000 people with avatars. */
import path from 'node:path';
import startDisplay from '../tests/display';
import { startInbox } from '../tests/inbox';
import { getAppRootPath } from '../ts/node/settings/app_root_path';
import type {} from '../ts/screens/common/testing/member_list_page';
import type { Row } from './row';

const PEOPLE = 1_000;
const ROUNDS = 15;

export async function benchPeople(): Promise<Row[]> {
  const stopDisplay = await startDisplay();
  const module = path.join(getAppRootPath(), 'ts/screens/common/testing/member_list_page.tsx');
  const inbox = await startInbox({ module });
  try {
    const [ours, bare] = await inbox.page.evaluate(
      ([people, rounds]) => window.measureMemberList(people, rounds),
      [PEOPLE, ROUNDS],
    );
    return [
      {
        what: '1,000 members with avatars until painted',
        ours: `${ours.toFixed(0)} ms`,
        beside: `${bare.toFixed(0)} ms (a bare copy of their elements)`,
        ratio: ours / bare,
        aim: 2,
      },
    ];
  } finally {
    await inbox.stop();
    stopDisplay();
  }
}
