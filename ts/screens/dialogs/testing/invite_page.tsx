/** Measures how long the dialog that invites contacts takes to open with many contacts. */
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
import InviteContactsDialog from '../invite/InviteContactsDialog';

declare global {
  interface Window {
    measureInviteDialog: typeof measureInviteDialog;
  }
}

window.measureInviteDialog = measureInviteDialog;

const GROUP = `03${'0'.repeat(64)}`;

/** Returns the median time that the dialog takes to open, for each number of contacts. */
async function measureInviteDialog(counts: readonly number[], rounds: number): Promise<number[]> {
  const place = document.createElement('main');
  document.body.replaceChildren(place);
  const cases = counts.map(count => ({
    store: createStore({
      conversations: {
        ...getEmptyConversationState(),
        conversationLookup: NO_CONVERSATIONS.with(
          Array.from({ length: count }, (_, index) => buildContact(index, index + 1)),
        ),
      },
    }),
    times: [] as number[],
  }));
  // Measure all numbers in each round, so that other load on the machine affects all of them.
  for (let round = 0; round < rounds; round++) {
    for (const { store, times } of cases) {
      // Change a contact, so that the memoised lists are computed again.
      store.dispatch(conversationsChanged([buildContact(round, Date.now())]));
      const root = createRoot(place);
      const dialog = (
        <Provider store={store}>
          <InviteContactsDialog conversationId={GROUP} />
        </Provider>
      );
      times.push(await untilPainted(() => flushSync(() => root.render(dialog))));
      await untilPainted(() => root.unmount());
    }
  }
  return cases.map(({ times }) => times.sort((a, b) => a - b)[Math.floor(rounds / 2)]);
}

function buildContact(index: number, activeAt: number): ConversationModelProps {
  return {
    id: `05${index.toString(16).padStart(64, '0')}`,
    // The names are not in alphabetical order, so that the dialog has to sort them.
    displayNameInProfile: `Contact ${(index * 7919) % 10_007}`,
    type: 'private',
    isPrivate: true,
    isApproved: true,
    didApproveMe: true,
    activeAt,
  };
}
