/*
 * Shows the same made-up group members in two columns, the first with radio buttons and the second
 * with these hidden, a border and no background. One table of names and statuses feeds everything:
 * it becomes the member list, from which the store gets its conversations and its group members.
 * The store is built once, when the module loads. What is selected lives in the component instead
 * and is shared by both columns, so a change in one also shows in the other.
 */
import { useState } from 'react';
import { Provider } from 'react-redux';
import type { GroupMemberStatus } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { setLocalPubKey } from '../../../data/storage';
import type { ConversationModelProps } from '../../../shared/conversation_records';
import { NO_CONVERSATIONS } from '../../../store/conversations/lookup';
import { getEmptyConversationState } from '../../../store/conversations/state';
import { initialGroupState } from '../../../store/groups/slice';
import type { UserGroupGetRedux } from '../../../store/groups/user_groups';
import { createStore } from '../../../store/store';
import { initialUserState } from '../../../store/user/slice';
import { Samples } from '../../../ui/testing/samples';
import { MemberListItem } from '../MemberListItem';

const GROUP = `03${'0'.repeat(64)}` as const;
const PEOPLE: Record<string, GroupMemberStatus> = {
  Amaka: 'PROMOTION_ACCEPTED',
  Bisi: 'INVITE_ACCEPTED',
  'Chidi with a name that is too long for any list of people': 'INVITE_FAILED',
  Dayo: 'INVITE_SENDING',
  Emeka: 'REMOVED_MEMBER',
};

/**
 * The index repeated 64 times makes a key of the right length only while it has one digit: 4 gives
 * 64 fours, but 10 would give 128 characters. Only the first person is a nominated admin.
 */
const members = Object.entries(PEOPLE).map(([name, memberStatus], index) => ({
  name,
  pubkeyHex: `05${String(index).repeat(64)}`,
  memberStatus,
  nominatedAdmin: index === 0,
  supplement: false,
}));
/**
 * The first entry, Amaka, is our own account. Storage and the store's user state get the same key,
 * so that both agree on who we are.
 */
const [{ pubkeyHex: ourNumber }] = members;
void setLocalPubKey(ourNumber);

/**
 * `GROUP` ties the parts together: the conversation's id, the keys under `groups` and
 * `userGroups`, and the `groupPk` of each row must be the same.
 */
const store = createStore({
  user: { ...initialUserState, ourNumber },
  conversations: {
    ...getEmptyConversationState(),
    conversationLookup: NO_CONVERSATIONS.with([
      { id: GROUP, type: 'groupv2', weAreAdmin: true },
      ...members.map(({ name, pubkeyHex }) => ({
        id: pubkeyHex,
        type: 'private',
        isPrivate: true,
        displayNameInProfile: name,
      })),
    ] as ConversationModelProps[]),
  },
  groups: { ...initialGroupState, members: { [GROUP]: members } },
  userGroups: { userGroups: { [GROUP]: { secretKeyHex: '00' } as UserGroupGetRedux } },
});

export default function MemberRows() {
  // Starts with the second person, Bisi, selected, so that both states of a row are visible at
  // once.
  const [selected, setSelected] = useState([members[1].pubkeyHex]);
  return (
    <Provider store={store}>
      <Samples title="MemberListItem">
        {[false, true].map(hideRadioButton => (
          <div key={String(hideRadioButton)} style={{ width: 340 }}>
            {members.map(({ pubkeyHex, nominatedAdmin }) => (
              <MemberListItem
                key={pubkeyHex}
                pubkey={pubkeyHex}
                isSelected={selected.includes(pubkeyHex)}
                onSelect={id => setSelected([...selected, id])}
                onUnselect={id => setSelected(selected.filter(other => other !== id))}
                groupPk={GROUP}
                displayGroupStatus
                isAdmin={nominatedAdmin}
                hideRadioButton={hideRadioButton}
                disableBg={hideRadioButton}
                withBorder={hideRadioButton}
              />
            ))}
          </div>
        ))}
      </Samples>
    </Provider>
  );
}
