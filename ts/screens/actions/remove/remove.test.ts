/*
 * Checks which ways of leaving, deleting, forgetting and clearing a group are offered to different
 * kinds of members. Each case builds a store with one group, renders a small component that calls
 * the real hooks, and compares the names of the callbacks that aren't null with the expected text.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { Provider } from 'react-redux';
import { expect, test } from 'vitest';
import { NO_CONVERSATIONS } from '../../../store/conversations/lookup';
import { getEmptyConversationState } from '../../../store/conversations/state';
import { initialGroupState } from '../../../store/groups/slice';
import { createStore } from '../../../store/store';
import { initialUserState } from '../../../store/user/slice';
import { useClearAllMessagesCb } from './clear_messages';
import { useDeleteDestroyedOrKickedGroupCb, useShowLeaveOrDeleteGroupCb } from './group';

/**
 * The prefixes matter: the hooks accept only a group id that starts with 03, while the two people
 * have ids with 05.
 */
const GROUP = `03${'a'.repeat(64)}` as const;
const us = `05${'1'.repeat(64)}`;
const friend = `05${'2'.repeat(64)}`;

/**
 * Hooks can only run inside a component, so this one calls them and writes the result into its
 * markup.
 */
function Offers() {
  const offers = {
    leave: useShowLeaveOrDeleteGroupCb(GROUP, 'leave'),
    delete: useShowLeaveOrDeleteGroupCb(GROUP, 'delete'),
    forget: useDeleteDestroyedOrKickedGroupCb(GROUP),
    clear: useClearAllMessagesCb(GROUP),
  };
  // The names keep the order of the object above, so the expected strings must list them as leave,
  // delete, forget, clear.
  const offered = Object.entries(offers).filter(([, action]) => action);
  return createElement('p', null, offered.map(([name]) => name).join(' '));
}

interface Group {
  admins: string[];
  status?: string;
  secretKeyHex?: string;
  kicked?: boolean;
  destroyed?: boolean;
}

// For the last admin, the key allows "delete" but being the last one rules out "leave", and
// "forget" needs a group that is over, which leaves "delete clear". A destroyed group still offers
// "clear", because that hook tests only for having been kicked.
test.each<[who: string, group: Group, offered: string]>([
  ['a member', { admins: [friend] }, 'leave clear'],
  ['one of two admins', { admins: [us, friend], secretKeyHex: 'ab' }, 'leave delete clear'],
  [
    'an admin, if the only other admin has not accepted the promotion yet',
    { admins: [us, friend], secretKeyHex: 'ab', status: 'PROMOTION_SENT' },
    'delete clear',
  ],
  ['the last admin', { admins: [us], secretKeyHex: 'ab' }, 'delete clear'],
  ['an admin who has not received the admin key of the group yet', { admins: [us] }, 'leave clear'],
  ['a removed member', { admins: [friend], kicked: true }, 'forget'],
  ['a member of a destroyed group', { admins: [us], destroyed: true }, 'forget clear'],
])(
  'offers the right ways to leave, delete and clear a group to %s',
  (_, { admins, status = 'PROMOTION_ACCEPTED', ...group }, offered) => {
    const props = { id: GROUP, type: 'groupv2' as const, activeAt: 1 };
    // The status applies to both people, but only those listed in admins are nominated.
    const member = (pubkeyHex: string) => ({
      pubkeyHex,
      nominatedAdmin: admins.includes(pubkeyHex),
      memberStatus: status,
    });
    // Only the parts of the state that a case needs are given, hence the cast.
    const store = createStore({
      conversations: {
        ...getEmptyConversationState(),
        conversationLookup: NO_CONVERSATIONS.with([props]),
      },
      groups: { ...initialGroupState, members: { [GROUP]: [us, friend].map(member) } },
      userGroups: { userGroups: { [GROUP]: group } },
      user: { ...initialUserState, ourNumber: us },
    } as never);
    const page = createElement(Provider, { store } as never, createElement(Offers));
    expect(renderToStaticMarkup(page)).toBe(`<p>${offered}</p>`);
  },
);
