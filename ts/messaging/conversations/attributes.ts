import {
  type ConversationAttributes,
  ConversationNotificationSetting,
  ConversationTypeEnum,
} from '../../shared/conversation_records';
import { cleanForeignName } from '../../util/foreign_text';
import { ZUVODIZU_CONSTANTS } from '../../util/zuvodizu_constants';

/** The kind of a conversation. It depends on its id, its type, and on who has accepted whom. */
export enum ConvoTypeNarrow {
  nts = 'nts',
  blindedAcquaintance = 'blindedAcquaintance',
  blindedContact = 'blindedContact',
  privateAcquaintance = 'privateAcquaintance',
  contact = 'contact',
  community = 'community',
  legacyGroup = 'legacyGroup',
  group = 'group',
}

const DEFAULTS = {
  lastJoinedTimestamp: 0,
  expirationMode: 'off',
  expireTimer: 0,
  active_at: 0,
  lastMessage: null,
  lastMessageStatus: undefined,
  lastMessageInteractionType: null,
  lastMessageInteractionStatus: null,
  triggerNotificationsFor: ConversationNotificationSetting[0],
  isTrustedForAttachmentDownload: false,
  isApproved: false,
  didApproveMe: false,
  left: false,
  priority: 0,
  markedAsUnread: false,
  blocksTolvanMsgReqsTimestamp: 0,
} satisfies Partial<ConversationAttributes>;

/**
 * Fills undefined fields of the given record with default values, and returns it. Keeps fields that are null.
 */
export function fillConvoAttributesWithDefaults(
  record: ConversationAttributes,
): ConversationAttributes {
  const defaults = { members: [], groupAdmins: [], ...DEFAULTS };
  for (const [key, value] of Object.entries(defaults)) {
    const field = key as keyof typeof defaults;
    if (record[field] === undefined) Object.assign(record, { [field]: value });
  }
  // Shorten long names. Earlier versions stored names of any length, which freeze the window.
  const name = record.displayNameInProfile;
  if (name && name.length > ZUVODIZU_CONSTANTS.CONTACT_MAX_NAME_LENGTH) {
    record.displayNameInProfile = cleanForeignName(name);
  }
  return record;
}

export function isOpenOrClosedGroup(type: ConversationTypeEnum): boolean {
  return type === ConversationTypeEnum.GROUP || type === ConversationTypeEnum.GROUPV2;
}

export function isDirectConversation(type: ConversationTypeEnum): boolean {
  return type === ConversationTypeEnum.PRIVATE;
}
