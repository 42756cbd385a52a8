/** Keeps the results of a search up to date while they are shown. */
import { isAnyOf } from '@reduxjs/toolkit';
import { DURATION } from '../../util/constants';
import {
  conversationsAdded,
  conversationsChanged,
  conversationsRemoved,
  messagesChanged,
  messagesGone,
} from '../conversations/slice';
import { addEffect } from '../effects';
import { search } from './run_search';

/** With many messages, a search keeps the database busy for a moment. */
const PAUSE = DURATION.SECONDS;

addEffect({
  matcher: isAnyOf(
    ...[messagesChanged, messagesGone],
    ...[conversationsAdded, conversationsChanged, conversationsRemoved],
  ),
  async effect(_, { delay, dispatch, getState, subscribe, unsubscribe }) {
    if (!getState().search.searchType) return;
    // one search serves all changes of this time
    unsubscribe();
    await delay(PAUSE);
    subscribe();
    const { query, searchType } = getState().search;
    if (searchType && query.trim()) await dispatch(search({ query, searchType }));
  },
});
