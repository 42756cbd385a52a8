/** Measures, in the application's own window, how long many rows of people take until they are painted. */
import '../../../../tests/inbox_page';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import type { ConversationModelProps } from '../../../shared/conversation_records';
import { NO_CONVERSATIONS } from '../../../store/conversations/lookup';
import { getEmptyConversationState } from '../../../store/conversations/state';
import { createStore } from '../../../store/store';
import { untilPainted } from '../../../ui/testing/until_painted';
import { MemberListItem } from '../MemberListItem';

declare global {
  interface Window {
    measureMemberList: typeof measureMemberList;
  }
}

window.measureMemberList = measureMemberList;

/**
 * Returns the median time in milliseconds until the rows are painted. For comparison, also returns the time
 * for a static copy of their HTML.
 */
async function measureMemberList(count: number, rounds: number): Promise<[number, number]> {
  // Ids must differ, because they become the React keys. Each has 66 characters: index 26 gives
  // `05`, then 62 zeros and `1a`.
  const people = Array.from({ length: count }, (_, index) => ({
    id: `05${index.toString(16).padStart(64, '0')}`,
    displayNameInProfile: `Member ${index}`,
    type: 'private',
    isPrivate: true,
  })) as ConversationModelProps[];
  const store = createStore({
    conversations: {
      ...getEmptyConversationState(),
      conversationLookup: NO_CONVERSATIONS.with(people),
    },
  });
  const place = document.createElement('main');
  document.body.replaceChildren(place);
  const times: [number[], number[]] = [[], []];
  for (let round = 0; round < rounds; round++) {
    // A root that has been unmounted can't render again, so each round creates a new one and
    // mounts all rows from nothing.
    const root = createRoot(place);
    const list = (
      <Provider store={store}>
        {people.map(({ id }) => (
          <MemberListItem key={id} pubkey={id} isSelected={false} />
        ))}
      </Provider>
    );
    // Without `flushSync`, React could render after the callback has returned, outside the step
    // being timed.
    times[0].push(await untilPainted(() => flushSync(() => root.render(list))));
    // Clone the rows while they still exist, since unmounting removes them from `place`.
    const copies = Array.from(place.children, row => row.cloneNode(true));
    // Waits until the removal is painted, so that its cost isn't counted in the time for the
    // copies.
    await untilPainted(() => root.unmount());
    times[1].push(await untilPainted(() => place.replaceChildren(...copies)));
    await untilPainted(() => place.replaceChildren());
  }
  // The comparison function is needed because `sort` would otherwise order numbers as text, with
  // 10 before 9. Of 5 rounds, this takes index 2, the middle one. Of 4, it also takes index 2, the
  // higher of the two middle times.
  return times.map(list => list.sort((a, b) => a - b)[Math.floor(rounds / 2)]) as [number, number];
}
