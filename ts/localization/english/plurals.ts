/**
 * Texts that depend on a number. Each needs the argument `count`, which selects the singular or the plural.
 */
export const enPlurals = {
  addAdmin: { one: 'Add Admin', other: 'Add Admins' },
  adminSelected: { one: '{count} Admin Selected', other: '{count} Admins Selected' },
  adminSendingPromotion: { one: 'Sending admin promotion', other: 'Sending admin promotions' },
  clearDataErrorDescription: {
    one: '{count} service node did not delete your data. Service node ID: {service_node_id}. Do you want to delete your data from just this device instead?',
    other:
      '{count} service nodes did not delete your data. Service node IDs: {service_node_id}. Do you want to delete your data from just this device instead?',
  },
  contactSelected: { one: '{count} Contact Selected', other: '{count} Contacts Selected' },
  deleteAttachments: { one: 'Delete Selected Attachment', other: 'Delete Selected Attachments' },
  deleteAttachmentsDescription: {
    one: 'Are you sure you want to delete the selected attachment? The message associated with the attachment will also be deleted.',
    other:
      'Are you sure you want to delete the selected attachments? The messages associated with the attachments will also be deleted.',
  },
  deleteMessage: { one: 'Delete Message', other: 'Delete Messages' },
  deleteMessageConfirm: {
    one: 'Are you sure you want to delete this message?',
    other: 'Are you sure you want to delete these messages?',
  },
  deleteMessageDeleted: { one: 'Message deleted', other: 'Messages deleted' },
  deleteMessageDescriptionDevice: {
    one: 'Are you sure you want to delete this message from this device only?',
    other: 'Are you sure you want to delete these messages from this device only?',
  },
  deleteMessageFailed: { one: 'Failed to delete message', other: 'Failed to delete messages' },
  deleteMessageNoteToSelfWarning: {
    one: 'This message cannot be deleted from all your devices',
    other: 'Some of the messages you have selected cannot be deleted from all your devices',
  },
  deleteMessageWarning: {
    one: 'This message cannot be deleted for everyone',
    other: 'Some of the messages you have selected cannot be deleted for everyone',
  },
  emojiReactsCountOthers: {
    one: 'And {count} other has reacted {emoji} to this message.',
    other: 'And {count} others have reacted {emoji} to this message.',
  },
  groupInviteSending: { one: 'Sending invite', other: 'Sending invites' },
  groupRemoveMessages: {
    one: 'Remove user and their messages',
    other: 'Remove users and their messages',
  },
  groupRemoveUserOnly: { one: 'Remove user', other: 'Remove users' },
  inviteContactsPlural: { one: 'Invite Contact', other: 'Invite Contacts' },
  inviteFailed: { one: 'Invite Failed', other: 'Invites Failed' },
  inviteFailedDescription: {
    one: 'The invite could not be sent. Would you like to try again?',
    other: 'The invites could not be sent. Would you like to try again?',
  },
  inviteMembers: { one: 'Invite Member', other: 'Invite Members' },
  memberSelected: { one: '{count} Member Selected', other: '{count} Members Selected' },
  members: { one: '{count} member', other: '{count} members' },
  membersActive: { one: '{count} active member', other: '{count} active members' },
  membersInviteSend: { one: 'Send Invite', other: 'Send Invites' },
  messageNew: { one: 'New Message', other: 'New Messages' },
  messageNewYouveGot: {
    one: "You've got a new message.",
    other: "You've got {count} new messages.",
  },
  messageNewYouveGotGroup: {
    one: "You've got a new message in {group_name}.",
    other: "You've got {count} new messages in {group_name}.",
  },
  modalMessageCharacterDisplayDescription: {
    one: 'Messages can have up to {limit} characters. You have {count} character remaining.',
    other: 'Messages can have up to {limit} characters. You have {count} characters remaining.',
  },
  openWorkMessages: { one: '{count} unsent message', other: '{count} unsent messages' },
  promoteMember: { one: 'Promote Member', other: 'Promote Members' },
  promotionFailed: { one: 'Promotion Failed', other: 'Promotions Failed' },
  promotionFailedDescription: {
    one: 'The promotion could not be sent. Would you like to try again?',
    other: 'The promotions could not be sent. Would you like to try again?',
  },
  remainingCharactersTooltip: {
    one: '{count} character remaining',
    other: '{count} characters remaining',
  },
  removeMember: { one: 'Remove Member', other: 'Remove Members' },
  removeMemberLowercase: { one: 'Remove member', other: 'Remove members' },
  removeMemberMessages: {
    one: 'Remove member and their messages',
    other: 'Remove members and their messages',
  },
  removingMember: { one: 'Removing member', other: 'Removing members' },
  resendInvite: { one: 'Resend Invite', other: 'Resend Invites' },
  resendPromotion: { one: 'Resend Promotion', other: 'Resend Promotions' },
  resendingInvite: { one: 'Resending invite', other: 'Resending invites' },
  resendingPromotion: { one: 'Resending promotion', other: 'Resending promotions' },
  searchMatches: {
    one: '{found_count} of {count} match',
    other: '{found_count} of {count} matches',
  },
  sendingPromotion: { one: 'Sending promotion', other: 'Sending promotions' },
} as const;
