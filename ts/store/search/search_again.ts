/** Repeats the search when messages or conversations change while its results are shown. */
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

/** Limits how often the search is repeated, since it is slow with many messages. */
const PAUSE = DURATION.SECONDS;

addEffect({
  matcher: isAnyOf(
    ...[messagesChanged, messagesGone],
    ...[conversationsAdded, conversationsChanged, conversationsRemoved],
  ),
  async effect(_, { delay, dispatch, getState, subscribe, unsubscribe }) {
    if (!getState().search.searchType) return;
    // Ignore further changes during the pause: one search covers them all.
    unsubscribe();
    await delay(PAUSE);
    subscribe();
    const { query, searchType } = getState().search;
    if (searchType && query.trim()) await dispatch(search({ query, searchType }));
  },
});
