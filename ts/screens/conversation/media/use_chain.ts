/** Plays consecutive voice notes one after the other, if the user has turned that on. */
import { useMemo } from 'react';
import { useStore } from 'react-redux';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { setNextMessageToPlayId } from '../../../store/conversations/slice';
import { useAppSelector } from '../../../store/hooks';
import { getSortedMessagesOfSelectedConversation } from '../../../store/messages/list';
import type { InboxState, InboxStore } from '../../../store/store';

export function useChain(messageId: string) {
  const { dispatch, getState } = useStore() as InboxStore;
  const isNext = useAppSelector(state => state.conversations.nextMessageToPlayId === messageId);
  return useMemo(
    () => ({
      isNext,
      /** Starts the voice note as soon as its file is loaded. */
      wait: () => dispatch(setNextMessageToPlayId(messageId)),
      /**
       * Call this when the voice note starts. Otherwise it would start again whenever its player is mounted.
       */
      begin: () => dispatch(setNextMessageToPlayId(undefined)),
      goOn() {
        if (!Storage.getBoolOr(SettingsKey.audioAutoplay, false)) return;
        dispatch(setNextMessageToPlayId(findNext(getState(), messageId)));
      },
    }),
    [isNext, messageId, dispatch, getState],
  );
}

/**
 * Returns the next message if the same person sent it and its file is downloaded. Otherwise no more voice notes
 * are played: one that is still being downloaded would start by itself when it arrives, even much later.
 */
function findNext(state: InboxState, messageId: string): string | undefined {
  const newestFirst = getSortedMessagesOfSelectedConversation(state).map(
    ({ propsForMessage }) => propsForMessage,
  );
  const index = newestFirst.findIndex(({ id }) => id === messageId);
  const next = newestFirst[index - 1];
  const isReady = Boolean(next?.attachments?.[0]?.path);
  return isReady && next.sender === newestFirst[index]?.sender ? next.id : undefined;
}
