/*
 * Shows the contacts under a heading, or a placeholder if there are none. The store delivers one
 * array that mixes contacts with strings, which become the letter rows. Keys, heights and contents
 * of the rows all come from this array by index, so they stay in step. Choosing a contact opens
 * the chat and then closes the overlay, and one context menu serves the whole list.
 */
import type { CSSProperties } from 'react';
import { tr } from '../../../localization/locale_tools';
import {
  type Contact,
  getContactsCount,
  getSortedContactsWithBreaks,
} from '../../../store/conversations/contacts';
import { openConversationWithMessages } from '../../../store/conversations/open_conversation';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { sectionActions } from '../../../store/section/slice';
import { createButtonOnKeyDownForClickEventHandler } from '../../../ui/keyboard/keys';
import { VirtualRows } from '../../../ui/layout/VirtualRows';
import { getThemeValue, pxValueToNumber } from '../../../ui/themes/variables';
import {
  type OpenConversationMenu,
  useConversationMenu,
} from '../../actions/conversation_menu/use_conversation_menu';
import { useShowUserDetailsCbFromConversation } from '../../actions/user_details';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { ContactName } from '../../common/ContactName';
import { useIsHere } from '../../common/hooks/use_is_here';
import { NoContacts } from '../../common/search/nobody';
import styles from './start.module.css';

export function ContactsListWithBreaks() {
  const hasContacts = useAppSelector(getContactsCount) > 0;
  return (
    <>
      <h2 className={styles.heading}>{tr('contactContacts')}</h2>
      {hasContacts ? <ContactsList /> : <NoContacts />}
    </>
  );
}

function ContactsList() {
  // For example, `'A'`, two contacts, `'B'` and one contact make five rows, of which the first and
  // fourth have the break height. A string is its own key, so it must not occur twice.
  const contacts = useAppSelector(getSortedContactsWithBreaks);
  const { openMenu, menu } = useConversationMenu('contact-list-ctxmenu');
  // The names must stay in the order of the variables on the left, or contacts and letters would
  // swap their heights.
  const [height, breakHeight] = ['--contact-row-height', '--contact-row-break-height'].map(name =>
    pxValueToNumber(getThemeValue(name)),
  );
  return (
    <>
      <VirtualRows
        className={styles.list}
        keys={contacts.map(contact => (typeof contact === 'string' ? contact : contact.id))}
        rowHeight={index => (typeof contacts[index] === 'string' ? breakHeight : height)}
      >
        {(index, place) => {
          // `place` carries the row's position, so both kinds of row must put it on their outer
          // element.
          const contact = contacts[index];
          if (typeof contact !== 'string') {
            return <ContactRow id={contact.id} style={place} onContextMenu={openMenu} />;
          }
          return (
            <div className={styles.letter} style={place}>
              {contact}
            </div>
          );
        }}
      </VirtualRows>
      {menu}
    </>
  );
}

interface ContactRowProps extends Pick<Contact, 'id'> {
  /** The row's position in the list. */
  style: CSSProperties;
  onContextMenu: OpenConversationMenu;
}

function ContactRow({ id, style, onContextMenu }: ContactRowProps) {
  const dispatch = useAppDispatch();
  // Can be empty, in which case the avatar gets no click handler of its own.
  const showDetails = useShowUserDetailsCbFromConversation(id);
  const isHere = useIsHere();
  // `isHere` must be asked after the await: an answer from before would miss what the user did
  // while the chat was opening.
  const open = async () => {
    await openConversationWithMessages(id);
    // Don't close another overlay that the user has opened meanwhile.
    if (isHere()) dispatch(sectionActions.resetLeftOverlayMode());
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: on a native button, Space would be typed into the composer
    <div
      role="button"
      tabIndex={0}
      className={styles.contact}
      style={style}
      onClick={() => void open()}
      onKeyDown={createButtonOnKeyDownForClickEventHandler(() => void open())}
      onContextMenu={event => onContextMenu(event, id)}
    >
      <Avatar pubkey={id} size={AvatarSize.S} onAvatarClick={showDetails ?? undefined} />
      <ContactName pubkey={id} contactNameContext="contact-list-row" />
    </div>
  );
}
