/** The people we know, as the lists for starting something show them: by name. */
import sortBy from 'lodash/sortBy.js';
import { tr } from '../../localization/locale_tools';
import { PubKey } from '../../shared/pub_key';
import { createSelector } from '../create_selector';
import { getOurNumber } from '../user/selectors';
import { getSortedConversations } from './list';

export interface Contact {
  id: string;
  displayName?: string;
}

const OTHERS = '#';

/** A request is a contact too. Those without a name come last, with those who are called by a number. */
const getSortedContacts = createSelector(
  [getSortedConversations, getOurNumber],
  (conversations, ourNumber): { named: Contact[]; others: Contact[] } => {
    const contacts = conversations
      .filter(
        ({ id, isPrivate, isBlocked }) =>
          isPrivate && !isBlocked && id !== ourNumber && PubKey.is05Pubkey(id),
      )
      .map(convo => ({ id: convo.id, displayName: convo.nickname || convo.displayNameInProfile }));
    const isNamed = ({ displayName }: Contact) => Boolean(displayName && !/^\d/.test(displayName));
    return {
      named: sortBy(contacts.filter(isNamed), ({ displayName }) => displayName?.toLowerCase()),
      others: sortBy(
        contacts.filter(contact => !isNamed(contact)),
        ({ id, displayName }) => displayName || id,
      ),
    };
  },
);

export const getPrivateContactsPubkeys = createSelector([getSortedContacts], ({ named, others }) =>
  [...named, ...others].map(({ id }) => id),
);

export const getContactsCount = createSelector([getPrivateContactsPubkeys], ids => ids.length);

/** A text is the letter with which those after it begin. We ourselves come first. */
export const getSortedContactsWithBreaks = createSelector(
  [getSortedContacts, getOurNumber],
  ({ named, others }, ourNumber): Array<string | Contact> => {
    const list: Array<string | Contact> = [{ id: ourNumber, displayName: tr('noteToSelf') }];
    let letter = '';
    for (const contact of named) {
      // an emoji is more than one character
      const [first = ''] = (contact.displayName ?? '').toLowerCase();
      if (first !== letter) list.push(first.toUpperCase());
      letter = first;
      list.push(contact);
    }
    return others.length > 0 ? [...list, OTHERS, ...others] : list;
  },
);
