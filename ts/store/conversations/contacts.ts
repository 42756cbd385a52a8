/** The contacts, sorted by name, for the lists in which the user chooses people. */
import sortBy from 'lodash/sortBy.js';
import { tr } from '../../localization/locale_tools';
import { PubKey } from '../../shared/pub_key';
import { createSelector } from '../create_selector';
import { getOurNumber } from '../user/selectors';
import { getSortedConversations } from './list';
import type { ReduxConversationType } from './lookup';

export interface Contact {
  id: string;
  displayName?: string;
}

const OTHERS = '#';

/**
 * Returns true for people whose message request was declined. Their conversation is kept, but hidden, and
 * they aren't listed as contacts.
 */
export function isDeclined({ isApproved, priority = 0 }: ReduxConversationType): boolean {
  return !isApproved && priority < 0;
}

/**
 * Returns the contacts sorted by name. `others` are those without a name, and those whose name begins with a
 * digit or "#". Sorts namesakes by id, because they would change places with each message.
 */
const getSortedContacts = createSelector(
  [getSortedConversations, getOurNumber],
  (conversations, ourNumber): { named: Contact[]; others: Contact[] } => {
    const contacts = conversations
      .filter(
        convo =>
          convo.isPrivate &&
          !convo.isBlocked &&
          !isDeclined(convo) &&
          convo.id !== ourNumber &&
          PubKey.is05Pubkey(convo.id),
      )
      .map(convo => ({ id: convo.id, displayName: convo.nickname || convo.displayNameInProfile }));
    const isNamed = ({ displayName }: Contact) =>
      Boolean(displayName && !/^[\d#]/.test(displayName));
    return {
      named: sortBy(contacts.filter(isNamed), [
        ({ displayName }) => displayName?.toLowerCase(),
        'id',
      ]),
      others: sortBy(
        contacts.filter(contact => !isNamed(contact)),
        [({ id, displayName }) => displayName || id, 'id'],
      ),
    };
  },
);

export const getPrivateContactsPubkeys = createSelector([getSortedContacts], ({ named, others }) =>
  [...named, ...others].map(({ id }) => id),
);

export const getContactsCount = createSelector([getPrivateContactsPubkeys], ids => ids.length);

/** Returns Note to Self, then the contacts by name. The strings are headings, such as "A" or "#". */
export const getSortedContactsWithBreaks = createSelector(
  [getSortedContacts, getOurNumber],
  ({ named, others }, ourNumber): Array<string | Contact> => {
    const list: Array<string | Contact> = [{ id: ourNumber, displayName: tr('noteToSelf') }];
    let letter = '';
    for (const contact of named) {
      // Destructuring takes the whole first character. An index would cut an emoji in two.
      const [first = ''] = (contact.displayName ?? '').toLowerCase();
      if (first !== letter) list.push(first.toUpperCase());
      letter = first;
      list.push(contact);
    }
    return others.length > 0 ? [...list, OTHERS, ...others] : list;
  },
);
