import { useEffect, useReducer, useSyncExternalStore } from 'react';
import { shallowEqual } from 'react-redux';
import { type StatusRow, StatusStore } from '../../messaging/statuses/store';
import { listen } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { getConversationPropsById } from '../conversations/hooks';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';

/**
 * Returns the statuses, oldest first, without those of blocked and deleted contacts. Draws the component
 * again each minute, because their age is shown and they expire.
 */
export function useStatusRows(): StatusRow[] {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const timer = setInterval(redraw, DURATION.MINUTES);
    return () => clearInterval(timer);
  }, []);
  const rows = useSyncExternalStore(subscribe, StatusStore.all);
  return useAppSelector(
    state => rows.filter(row => row.mine || isContact(state, row.author)),
    shallowEqual,
  );
}

function isContact(state: InboxState, id: string): boolean {
  const convo = getConversationPropsById(state, id);
  return Boolean(convo?.isApproved && !convo.isBlocked);
}

export const useHasUnseenStatus = (): boolean =>
  useStatusRows().some(({ mine, viewed }) => !mine && !viewed);

const subscribe = (onChange: () => void) => listen('statusesChanged', onChange);
