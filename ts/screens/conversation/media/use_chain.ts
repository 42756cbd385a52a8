/** Voice notes that follow one another are played in one go, if the user wants that. */
import { useMemo } from 'react';
import { useStore } from 'react-redux';
import { setNextMessageToPlayId } from '../../../store/conversations/slice';
import { useAppSelector } from '../../../store/hooks';
import { getSortedMessagesOfSelectedConversation } from '../../../store/messages/list';
import { getAudioAutoplay } from '../../../store/settings/selectors';
import type { InboxState, InboxStore } from '../../../store/store';

export function useChain(messageId: string) {
  const { dispatch, getState } = useStore() as InboxStore;
  const isNext = useAppSelector(state => state.conversations.nextMessageToPlayId === messageId);
  return useMemo(
    () => ({
      isNext,
      /** Until its file is there. */
      wait: () => dispatch(setNextMessageToPlayId(messageId)),
      /** It would begin once more whenever its player is drawn anew. */
      begin: () => dispatch(setNextMessageToPlayId(undefined)),
      goOn() {
        if (getAudioAutoplay(getState()) !== true) return;
        dispatch(setNextMessageToPlayId(findNext(getState(), messageId)));
      },
    }),
    [isNext, messageId, dispatch, getState],
  );
}

/** The next message of the same person, whatever it is: the chain ends at a text. */
function findNext(state: InboxState, messageId: string): string | undefined {
  const newestFirst = getSortedMessagesOfSelectedConversation(state).map(
    ({ propsForMessage }) => propsForMessage,
  );
  const index = newestFirst.findIndex(({ id }) => id === messageId);
  const next = newestFirst[index - 1];
  return next?.sender === newestFirst[index]?.sender ? next?.id : undefined;
}
