/** Measures how fast the chats pane is with 10,000 chats, compared with 100. */
import type {} from '../ts/screens/chats/testing/chats_pane_page';
import type { Row } from './row';
import { withInbox } from './with_inbox';

const MANY = 10_000;
const FEW = 100;
const ROUNDS = 31;

export async function benchChatsPane(): Promise<Row[]> {
  return withInbox({ module: 'ts/screens/chats/testing/chats_pane_page.tsx' }, async inbox => {
    // The function runs in the page and can't see this module's constants, so they are passed as
    // an argument. The results are expected in the order of the counts, many first.
    const [many, few] = await inbox.page.evaluate(
      ([counts, rounds]) => window.measureChatsPane(counts, rounds),
      [[MANY, FEW], ROUNDS] as const,
    );
    return [
      compare(
        'open the chats pane with 10,000 chats, until it is painted',
        many.opening,
        few.opening,
        1.5,
      ),
      compare(
        'receive a message with 10,000 chats, until its chat is at the top',
        many.arrival,
        few.arrival,
        2,
      ),
    ];
  });
}

/**
 * The times are rounded only for display. For 30.04 ms beside 20.02 ms, the ratio comes from these
 * values, not from the shown 30.0 and 20.0.
 */
function compare(what: string, ours: number, beside: number, aim: number): Row {
  return {
    what,
    ours: `${ours.toFixed(1)} ms`,
    beside: `${beside.toFixed(1)} ms (with 100 chats)`,
    ratio: ours / beside,
    aim,
  };
}
