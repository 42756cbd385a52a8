/** Measures in the application's window how fast the chats pane is with a given number of chats. */
import '../../../../tests/inbox_page';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import type { ConversationModelProps } from '../../../shared/conversation_records';
import { NO_CONVERSATIONS } from '../../../store/conversations/lookup';
import { conversationsChanged } from '../../../store/conversations/slice';
import { getEmptyConversationState } from '../../../store/conversations/state';
import { createStore } from '../../../store/store';
import { untilPainted } from '../../../ui/testing/until_painted';
import { ZeltoChatsPane } from '../ZeltoChatsPane';

declare global {
  interface Window {
    measureChatsPane: typeof measureChatsPane;
  }
}

window.measureChatsPane = measureChatsPane;

interface Times {
  opening: number;
  arrival: number;
}

/**
 * Measures the list of chats with different numbers of chats. Returns the median times in milliseconds until
 * the opened pane is painted (`opening`), and until a change to one chat is painted (`arrival`).
 */
async function measureChatsPane(counts: readonly number[], rounds: number): Promise<Times[]> {
  const place = document.createElement('main');
  place.style.height = '600px';
  document.body.replaceChildren(place);
  const cases = counts.map(count => ({
    store: createStore({
      conversations: {
        ...getEmptyConversationState(),
        conversationLookup: NO_CONVERSATIONS.with(
          Array.from({ length: count }, (_, index) => buildChat(index, index + 1)),
        ),
      },
    }),
    count,
    openings: [] as number[],
    arrivals: [] as number[],
  }));
  // Measure all numbers in each round, so that other load on the machine affects all of them.
  for (let round = 0; round < rounds; round++) {
    for (const { store, count, openings, arrivals } of cases) {
      const root = createRoot(place);
      const pane = (
        <Provider store={store}>
          <ZeltoChatsPane />
        </Provider>
      );
      openings.push(await untilPainted(() => flushSync(() => root.render(pane))));
      const changed = buildChat((round * 7) % count, count + round + 1);
      arrivals.push(
        await untilPainted(() => flushSync(() => store.dispatch(conversationsChanged([changed])))),
      );
      await untilPainted(() => root.unmount());
    }
  }
  return cases.map(({ openings, arrivals }) => ({
    opening: findMedian(openings),
    arrival: findMedian(arrivals),
  }));
}

function buildChat(index: number, activeAt: number): ConversationModelProps {
  return {
    id: `05${index.toString(16).padStart(64, '0')}`,
    displayNameInProfile: `Chat ${index}`,
    type: 'private',
    isPrivate: true,
    isApproved: true,
    activeAt,
    unreadCount: index % 3,
    lastMessage: { text: `Message ${activeAt}`, interactionType: null, interactionStatus: null },
  };
}

const findMedian = (times: number[]) => times.sort((a, b) => a - b)[Math.floor(times.length / 2)];
