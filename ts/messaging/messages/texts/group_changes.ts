/** Returns the texts about changes in a group, each as a token with its arguments. */

import { UserUtils } from '../../../identity/user';
import type { Token, TokenRecord } from '../../../localization/tokens';
import type { PropsForMessage } from '../../../shared/message_records';
import { ConvoHub } from '../../conversations/registry';

/**
 * The texts for one kind of change. The choice depends on how many members it concerns, and on whether we are
 * among them.
 */
interface MemberTexts {
  us: Token;
  usAndOne: Token;
  usAndMore: Token;
  one: Token;
  two: Token;
  more: Token;
}

const KICKED: MemberTexts = {
  us: 'groupRemovedYouGeneral',
  usAndOne: 'groupRemovedYouTwo',
  usAndMore: 'groupRemovedYouMultiple',
  one: 'groupRemoved',
  two: 'groupRemovedTwo',
  more: 'groupRemovedMultiple',
};

const JOINED: MemberTexts = {
  us: 'groupInviteYou',
  usAndOne: 'groupInviteYouAndOtherNew',
  usAndMore: 'groupInviteYouAndMoreNew',
  one: 'groupMemberNew',
  two: 'groupMemberNewTwo',
  more: 'groupMemberNewMultiple',
};

const JOINED_WITH_HISTORY: MemberTexts = {
  us: 'groupInviteYouHistory',
  usAndOne: 'groupMemberNewYouHistoryTwo',
  usAndMore: 'groupMemberNewYouHistoryMultiple',
  one: 'groupMemberNewHistory',
  two: 'groupMemberNewHistoryTwo',
  more: 'groupMemberNewHistoryMultiple',
};

const JOINED_LEGACY_GROUP: MemberTexts = {
  us: 'legacyGroupMemberYouNew',
  usAndOne: 'legacyGroupMemberNewYouOther',
  usAndMore: 'legacyGroupMemberNewYouMultiple',
  one: 'legacyGroupMemberNew',
  two: 'legacyGroupMemberTwoNew',
  more: 'legacyGroupMemberNewMultiple',
};

const PROMOTED: MemberTexts = {
  us: 'groupPromotedYou',
  usAndOne: 'groupPromotedYouTwo',
  usAndMore: 'groupPromotedYouMultiple',
  one: 'adminPromotedToAdmin',
  two: 'adminTwoPromotedToAdmin',
  more: 'adminMorePromotedToAdmin',
};

export function getKickedGroupUpdateStr(kicked: string[]): TokenRecord {
  return nameMembers(kicked, KICKED);
}

export function getPromotedGroupUpdateChangeStr(promoted: string[]): TokenRecord {
  return nameMembers(promoted, PROMOTED);
}

/**
 * Returns the text about new members. `status` is only set for our own notices. Until such a notice has been
 * sent, the text says that the invitations are being sent.
 */
export function getJoinedGroupUpdateChangeStr(
  joined: string[],
  isGroupV2: boolean,
  addedWithHistory: boolean,
  status?: PropsForMessage['status'],
): TokenRecord {
  if (!isGroupV2) return nameMembers(joined, JOINED_LEGACY_GROUP);
  const isWaiting = status === 'sending' || status === 'error';
  if (isWaiting) return { token: 'groupInviteSending', count: joined.length };
  return nameMembers(joined, addedWithHistory ? JOINED_WITH_HISTORY : JOINED);
}

export function getLeftGroupUpdateChangeStr(left: string[]): TokenRecord {
  if (left.length !== 1) throw new Error('left.length should never be more than 1');
  const [id] = left;
  if (UserUtils.isUsFromCache(id)) return { token: 'groupMemberYouLeft' };
  return { token: 'groupMemberLeft', name: getName(id) };
}

export function getGroupNameChangeStr(newName: string | undefined): TokenRecord {
  return newName ? { token: 'groupNameNew', group_name: newName } : { token: 'groupNameUpdated' };
}

export function getGroupDisplayPictureChangeStr(): TokenRecord {
  return { token: 'groupDisplayPictureUpdated' };
}

function nameMembers(members: string[], texts: MemberTexts): TokenRecord {
  return chooseText(members, texts) as TokenRecord;
}

function chooseText(members: string[], texts: MemberTexts) {
  const us = UserUtils.getOurPubKeyStrFromCache();
  // Sort the members, so that the text is the same in whatever order they are stored.
  const others = members.filter(id => id !== us).sort();
  const count = others.length;
  if (members.includes(us)) {
    if (count === 0) return { token: texts.us };
    if (count === 1) return { token: texts.usAndOne, other_name: getName(others[0]) };
    return { token: texts.usAndMore, count };
  }
  if (count === 0) return { token: 'groupUpdated' };
  const name = getName(others[0]);
  if (count === 1) return { token: texts.one, name };
  if (count === 2) return { token: texts.two, name, other_name: getName(others[1]) };
  return { token: texts.more, name, count: count - 1 };
}

function getName(id: string): string {
  return ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id);
}
