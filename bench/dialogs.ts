/** Measures how long the dialog for inviting contacts takes to open with 5,000 contacts, compared with 50. */
import type {} from '../ts/screens/dialogs/testing/invite_page';
import type { Row } from './row';
import { withInbox } from './with_inbox';

const MANY = 5_000;
const FEW = 50;
const ROUNDS = 31;

export async function benchDialogs(): Promise<Row[]> {
  return withInbox({ module: 'ts/screens/dialogs/testing/invite_page.tsx' }, async inbox => {
    // The constants go along as an argument, because the function runs in the page and can't see
    // them. The results are expected in the order of the counts.
    const [many, few] = await inbox.page.evaluate(
      ([counts, rounds]) => window.measureInviteDialog(counts, rounds),
      [[MANY, FEW], ROUNDS] as const,
    );
    // A ratio of 1 would mean that 100 times as many contacts take no extra time.
    return [
      {
        what: 'open the invite dialog with 5,000 contacts, until it is painted',
        ours: `${many.toFixed(1)} ms`,
        beside: `${few.toFixed(1)} ms (with 50 contacts)`,
        ratio: many / few,
        aim: 3,
      },
    ];
  });
}
