/*
 * Holds English texts whose placeholders, names in single braces, are filled in when a text is
 * shown. One text also inserts the download address, but that happens once, when the module loads:
 * a dollar sign before the brace in a backtick string is JavaScript's own substitution, while the
 * account id beside it stays a placeholder. Unlike in the texts for plurals, a count here is plain
 * text and selects no form. Texts about several people therefore come as separate entries, for one
 * name, for two names and for a name with a number of others, and the caller must choose the
 * fitting one.
 */
import { NETWORK_DOWNLOAD_PAGE } from '../download_pages';

/**
 * Placeholder names are a contract with the callers, so renaming one here means changing the
 * arguments there. With the name Jane, the count 3 and the group Club,
 * adminPromotionFailedDescriptionMultiple reads "Failed to promote Jane and 3 others in Club". The
 * count leaves out the person named, and a count of 1 would read "1 others", which is why the
 * entries for two people exist. Some texts use a placeholder twice, such as the name in
 * contactDeleteDescription, so both places must be filled. Tags for bold text and line breaks are
 * part of the strings. The const assertion keeps each text as a literal type.
 */
export const enSimpleWithArgs = {
  accountIdShare: `Hey, I'm using Zelto App to chat in private. Join me! My Account ID is<br/><br/>{account_id}<br/><br/>Download it at ${NETWORK_DOWNLOAD_PAGE}`,
  adminMorePromotedToAdmin: '<b>{name}</b> and <b>{count} others</b> were promoted to Admin.',
  adminPromoteDescription:
    'Are you sure you want to promote <b>{name}</b> to admin? Admins cannot be removed.',
  adminPromoteMoreDescription:
    'Are you sure you want to promote <b>{name}</b> and <b>{count} others</b> to admin? Admins cannot be removed.',
  adminPromoteTwoDescription:
    'Are you sure you want to promote <b>{name}</b> and <b>{other_name}</b> to admin? Admins cannot be removed.',
  adminPromotedToAdmin: '<b>{name}</b> was promoted to Admin.',
  adminPromotionFailedDescription: 'Failed to promote {name} in {group_name}',
  adminPromotionFailedDescriptionMultiple:
    'Failed to promote {name} and {count} others in {group_name}',
  adminPromotionFailedDescriptionTwo: 'Failed to promote {name} and {other_name} in {group_name}',
  adminRemoveFailed: 'Failed to remove {name} as Admin.',
  adminRemoveFailedMultiple: 'Failed to remove <b>{name}</b> and <b>{count} others</b> as Admin.',
  adminRemoveFailedOther: 'Failed to remove <b>{name}</b> and <b>{other_name}</b> as Admin.',
  adminRemovedUser: '<b>{name}</b> was removed as Admin.',
  adminRemovedUserMultiple: '<b>{name}</b> and <b>{count} others</b> were removed as Admin.',
  adminRemovedUserOther: '<b>{name}</b> and <b>{other_name}</b> were removed as Admin.',
  adminTwoPromotedToAdmin: '<b>{name}</b> and <b>{other_name}</b> were promoted to Admin.',
  andMore: '+{count}',
  attachmentsAutoDownloadModalDescription:
    'Would you like to automatically download all files from <b>{conversation_name}</b>?',
  attachmentsClickToDownload: 'Click to download {file_type}',
  attachmentsMedia: '{name} on {date_time}',
  attachmentsMediaSaved: 'Media saved by {name}',
  attachmentsNotification: '{emoji} Attachment',
  attachmentsNotificationGroup: '{author}: {emoji} Attachment',
  attachmentsSendTo: 'Send to {name}',
  attachmentsTapToDownload: 'Tap to download {file_type}',
  blockBlockedUser: 'Blocked {name}',
  blockDescription:
    'Are you sure you want to block <b>{name}</b>? Blocked users cannot send you message requests, group invites or call you.',
  blockUnblockName: 'Are you sure you want to unblock <b>{name}</b>?',
  blockUnblockNameMultiple:
    'Are you sure you want to unblock <b>{name}</b> and <b>{count} others</b>?',
  blockUnblockNameTwo: 'Are you sure you want to unblock <b>{name}</b> and 1 other?',
  blockUnblockedUser: 'Unblocked {name}',
  callsCalledYou: '{name} called you',
  callsIncoming: 'Incoming call from {name}',
  callsMicrophonePermissionsRequired:
    'You missed a call from <b>{name}</b> because Zelto App has no access to your <b>microphone</b>.',
  callsMissedCallFrom: 'Missed call from {name}',
  callsYouCalled: 'You called {name}',
  callsYouMissedCallPermissions:
    "You missed a call from <b>{name}</b> because you haven't enabled <b>Voice and Video Calls</b> in Privacy Settings.",
  clearDataOpenWork:
    'Not everything has reached the network yet. If you continue now, you may lose: {items}.',
  clearMessagesChatDescription:
    'Are you sure you want to clear all messages from your conversation with <b>{name}</b> from your device?',
  clearMessagesChatDescriptionUpdated:
    'Are you sure you want to clear all messages from your conversation with <b>{name}</b> on this device?',
  clearMessagesCommunity:
    'Are you sure you want to clear all <b>{community_name}</b> messages from your device?',
  clearMessagesCommunityUpdated:
    'Are you sure you want to clear all messages from <b>{community_name}</b> on this device?',
  clearMessagesGroupAdminDescription:
    'Are you sure you want to clear all <b>{group_name}</b> messages?',
  clearMessagesGroupAdminDescriptionUpdated:
    'Are you sure you want to clear all messages from <b>{group_name}</b>?',
  clearMessagesGroupDescription:
    'Are you sure you want to clear all <b>{group_name}</b> messages from your device?',
  clearMessagesGroupDescriptionUpdated:
    'Are you sure you want to clear all messages from <b>{group_name}</b> on this device?',
  commitHashDesktop: 'Commit Hash: {hash}',
  communityBanUserDescription: 'Are you sure you want to ban <b>{name}</b> from this Community?',
  communityJoinDescription: 'Are you sure you want to join {community_name}?',
  communityLeaveError: 'Failed to leave {community_name}',
  communityModLegacyHostedServer:
    'This Community runs on an older server, so roles cannot be changed here. {icon}',
  communityReadOnly: 'You can only read in this Community. {icon}',
  communityUnbanUserDescription:
    'Are you sure you want to unban <b>{name}</b> from this Community?',
  communityUrlOpenEntered: 'You are already in <b>{community_name}</b>. Would you like to open it?',
  communityUrlOpenScanned:
    'You have scanned the URL of <b>{community_name}</b>, which you are already in. Would you like to open it?',
  contactDeleteDescription:
    'Are you sure you want to delete <b>{name}</b> from your contacts? New messages from <b>{name}</b> will arrive as a message request.',
  conversationsDeleteDescription:
    'Are you sure you want to delete your conversation with <b>{name}</b>? New messages from them will start a new conversation.',
  conversationsEmpty: 'There are no messages in {conversation_name}.',
  databaseRepaired:
    'Part of your database was damaged. Messages that could be saved: {count}. What could not be read is missing. The damaged file is kept for 30 days.',
  deleteAfterLegacyDisappearingMessagesTheyChangedTimer:
    '<b>{name}</b> set the disappearing message timer to <b>{time}</b>',
  deleteContactDescription:
    'Are you sure you want to delete <b>{name}</b> from your contacts?<br/><br/>This will delete your conversation, including all messages and attachments. Future messages from <b>{name}</b> will appear as a message request.',
  deleteConversationDescription:
    'Are you sure you want to delete your conversation with <b>{name}</b>?<br/>This will permanently delete all messages and attachments.',
  disappearingMessagesCountdownBig: 'Message will delete in {time_large}',
  disappearingMessagesCountdownBigMobile: 'Auto-deletes in {time_large}',
  disappearingMessagesCountdownBigSmall: 'Message will delete in {time_large} {time_small}',
  disappearingMessagesCountdownBigSmallMobile: 'Auto-deletes in {time_large} {time_small}',
  disappearingMessagesDisappear: 'Disappear After {disappearing_messages_type} - {time}',
  disappearingMessagesDisappearAfterReadState: 'Disappear After Read - {time}',
  disappearingMessagesDisappearAfterSendState: 'Disappear After Send - {time}',
  disappearingMessagesFollowSettingOn:
    'Set your messages to disappear <b>{time}</b> after they have been <b>{disappearing_messages_type}</b>?',
  disappearingMessagesLegacy:
    '<b>{name}</b> is using an older version of Zelto App. Disappearing messages may not work as expected.',
  disappearingMessagesSet:
    '<b>{name}</b> has set messages to disappear {time} after they have been {disappearing_messages_type}.',
  disappearingMessagesSetYou:
    '<b>You</b> set messages to disappear {time} after they have been {disappearing_messages_type}.',
  disappearingMessagesTurnedOff:
    '<b>{name}</b> has turned disappearing messages off. Messages they send will no longer disappear.',
  disappearingMessagesTurnedOffGroup: '<b>{name}</b> has turned disappearing messages <b>off</b>.',
  disappearingMessagesUpdated: '<b>{admin_name}</b> updated disappearing message settings.',
  emojiReactsClearAll: 'Are you sure you want to clear all {emoji}?',
  emojiReactsHoverNameDesktop: '{name} reacted with {emoji_name}',
  emojiReactsHoverNameTwoDesktop: '{name} and {other_name} reacted with {emoji_name}',
  emojiReactsHoverTwoNameMultipleDesktop:
    '{name} and <span>{count} others</span> reacted with {emoji_name}',
  emojiReactsHoverYouNameDesktop: 'You reacted with {emoji_name}',
  emojiReactsHoverYouNameMultipleDesktop:
    'You and <span>{count} others</span> reacted with {emoji_name}',
  emojiReactsHoverYouNameTwoDesktop: 'You and {name} reacted with {emoji_name}',
  emojiReactsNotification: 'Reacted {emoji}',
  enjoyingVessaButtonNegative: 'Not Really {emoji}',
  enjoyingVessaButtonPositive: 'Yes, I Am {emoji}',
  failedResendInvite: 'Failed to resend invite to <b>{name}</b> in <b>{group_name}</b>',
  failedResendInviteMultiple:
    'Failed to resend invites to <b>{name}</b> and <b>{count} others</b> in <b>{group_name}</b>',
  failedResendInviteTwo:
    'Failed to resend invites to <b>{name}</b> and <b>{other_name}</b> in <b>{group_name}</b>',
  failedResendPromotion: 'Failed to resend promotion to <b>{name}</b> in <b>{group_name}</b>',
  failedResendPromotionMultiple:
    'Failed to resend promotions to <b>{name}</b> and <b>{count} others</b> in <b>{group_name}</b>',
  failedResendPromotionTwo:
    'Failed to resend promotions to <b>{name}</b> and <b>{other_name}</b> in <b>{group_name}</b>',
  groupDeleteDescription:
    'Are you sure you want to delete <b>{group_name}</b>?<br/><br/>This will remove all members and delete all group content.',
  groupDeleteDescriptionMember: 'Are you sure you want to delete <b>{group_name}</b>?',
  groupDeletedMemberDescription:
    '{group_name} has been deleted by a group admin. You will not be able to send any more messages.',
  groupErrorJoin: 'Failed to join <b>{group_name}</b>',
  groupInviteFailedMultiple:
    'Failed to invite <b>{name}</b> and <b>{count} others</b> to <b>{group_name}</b>',
  groupInviteFailedTwo:
    'Failed to invite <b>{name}</b> and <b>{other_name}</b> to <b>{group_name}</b>',
  groupInviteFailedUser: 'Failed to invite <b>{name}</b> to <b>{group_name}</b>',
  groupInviteReinvite:
    '<b>{name}</b> invited you to rejoin <b>{group_name}</b>, where you are an Admin.',
  groupInviteReinviteYou: 'You were invited to rejoin <b>{group_name}</b>, where you are an Admin.',
  groupInviteYouAndMoreNew: '<b>You</b> and <b>{count} others</b> were invited to join the group.',
  groupInviteYouAndOtherNew: '<b>You</b> and <b>{other_name}</b> were invited to join the group.',
  groupLeaveDescription: 'Are you sure you want to leave <b>{group_name}</b>?',
  groupLeaveDescriptionAdmin:
    'Are you sure you want to leave <b>{group_name}</b>?<br/><br/>You are its only admin, so all members will be removed and all group content will be deleted.',
  groupLeaveErrorFailed: 'Failed to leave {group_name}',
  groupMemberInvitedHistory:
    '<b>{name}</b> was invited to join the group and can see the last 14 days of messages.',
  groupMemberInvitedHistoryMultiple:
    '<b>{name}</b> and <b>{count} others</b> were invited to join the group and can see the last 14 days of messages.',
  groupMemberInvitedHistoryTwo:
    '<b>{name}</b> and <b>{other_name}</b> were invited to join the group and can see the last 14 days of messages.',
  groupMemberLeft: '<b>{name}</b> left the group.',
  groupMemberLeftMultiple: '<b>{name}</b> and <b>{count} others</b> left the group.',
  groupMemberLeftTwo: '<b>{name}</b> and <b>{other_name}</b> left the group.',
  groupMemberNew: '<b>{name}</b> was invited to join the group.',
  groupMemberNewHistory: '<b>{name}</b> was invited to join the group. Chat history was shared.',
  groupMemberNewHistoryMultiple:
    '<b>{name}</b> and <b>{count} others</b> were invited to join the group. Chat history was shared.',
  groupMemberNewHistoryTwo:
    '<b>{name}</b> and <b>{other_name}</b> were invited to join the group. Chat history was shared.',
  groupMemberNewMultiple: '<b>{name}</b> and <b>{count} others</b> were invited to join the group.',
  groupMemberNewTwo: '<b>{name}</b> and <b>{other_name}</b> were invited to join the group.',
  groupMemberNewYouHistoryMultiple:
    '<b>You</b> and <b>{count} others</b> were invited to join the group. Chat history was shared.',
  groupMemberNewYouHistoryTwo:
    '<b>You</b> and <b>{other_name}</b> were invited to join the group. Chat history was shared.',
  groupMemberRemoveFailed: 'Failed to remove <b>{name}</b> from <b>{group_name}</b>',
  groupMemberRemoveFailedMultiple:
    'Failed to remove <b>{name}</b> and <b>{count} others</b> from <b>{group_name}</b>',
  groupMemberRemoveFailedOther:
    'Failed to remove <b>{name}</b> and <b>{other_name}</b> from <b>{group_name}</b>',
  groupNameContainedUrlOpenCommunity:
    'This group name contains the URL of <b>{community_name}</b>, which you are already in. Would you like to open it?',
  groupNameNew: 'Group name is now {group_name}.',
  groupNoMessages:
    'There are no messages from <b>{group_name}</b> yet. Send a message to start the conversation!',
  groupOnlyAdmin:
    'You are the only admin in <b>{group_name}</b>.<br/><br/>Without an admin, its members and settings cannot be changed.',
  groupOnlyAdminLeave:
    'You are the only admin in <b>{group_name}</b>.<br/><br/>Without an admin, its members and settings cannot be changed. To leave without deleting the group, promote another admin first.',
  groupPromotedYouMultiple: '<b>You</b> and <b>{count} others</b> were promoted to Admin.',
  groupPromotedYouTwo: '<b>You</b> and <b>{other_name}</b> were promoted to Admin.',
  groupRemoveDescription: 'Are you sure you want to remove <b>{name}</b> from <b>{group_name}</b>?',
  groupRemoveDescriptionMultiple:
    'Are you sure you want to remove <b>{name}</b> and <b>{count} others</b> from <b>{group_name}</b>?',
  groupRemoveDescriptionTwo:
    'Are you sure you want to remove <b>{name}</b> and <b>{other_name}</b> from <b>{group_name}</b>?',
  groupRemoved: '<b>{name}</b> was removed from the group.',
  groupRemovedMultiple: '<b>{name}</b> and <b>{count} others</b> were removed from the group.',
  groupRemovedTwo: '<b>{name}</b> and <b>{other_name}</b> were removed from the group.',
  groupRemovedYou: 'You were removed from <b>{group_name}</b>.',
  groupRemovedYouMultiple: '<b>You</b> and <b>{count} others</b> were removed from the group.',
  groupRemovedYouTwo: '<b>You</b> and <b>{other_name}</b> were removed from the group.',
  inviteNewMemberGroupLink:
    'Enter an Account ID or TNS, or choose a contact, to invite a new member. {icon}',
  joinedCommunityOpen: 'You have joined <b>{community_name}</b>. Would you like to open it?',
  legacyGroupBeforeDeprecationAdmin:
    'Groups have been upgraded! This old group becomes read-only on {date}. Recreate it to keep chatting.',
  legacyGroupBeforeDeprecationMember:
    'Groups have been upgraded! This old group becomes read-only on {date}. Ask the group admin to recreate it to keep chatting.',
  legacyGroupMemberNew: '<b>{name}</b> joined the group.',
  legacyGroupMemberNewMultiple: '<b>{name}</b> and <b>{count} others</b> joined the group.',
  legacyGroupMemberNewYouMultiple: '<b>You</b> and <b>{count} others</b> joined the group.',
  legacyGroupMemberNewYouOther: '<b>You</b> and <b>{other_name}</b> joined the group.',
  legacyGroupMemberTwoNew: '<b>{name}</b> and <b>{other_name}</b> joined the group.',
  membersInviteShareDescription:
    'Would you like to share the message history of this group with <b>{name}</b>?',
  membersInviteShareDescriptionMultiple:
    'Would you like to share the message history of this group with <b>{name}</b> and <b>{count} others</b>?',
  membersInviteShareDescriptionTwo:
    'Would you like to share the message history of this group with <b>{name}</b> and <b>{other_name}</b>?',
  messageNewDescriptionMobileLink:
    "Enter your friend's Account ID or TNS, or scan their QR code, to start a conversation. {icon}",
  messageRequestGroupInvite: '<b>{name}</b> invited you to join <b>{group_name}</b>.',
  messageRequestYouHaveAccepted: 'You have accepted the message request from <b>{name}</b>.',
  messageRequestsTurnedOff:
    '<b>{name}</b> has message requests from Community conversations turned off, so you cannot send them a message.',
  messageSnippetGroup: '{author}: {message_snippet}',
  messageVoiceSnippet: '{emoji} Voice Message',
  messageVoiceSnippetGroup: '{author}: {emoji} Voice Message',
  modalMessageCharacterTooLongDescription:
    'Messages can have up to {limit} characters. Please shorten yours.',
  modalMessageTooLongDescription: 'Please shorten your message to {limit} characters or less.',
  nameAdminCommunities: '<b>{name}</b> is an admin of all Communities on this server.',
  nameAdminCommunity: '<b>{name}</b> is an admin of this Community.',
  nameAdminGroup: '<b>{name}</b> is an admin of this group.',
  nameModeratorCommunities: '<b>{name}</b> is a moderator of all Communities on this server.',
  nameModeratorCommunity: '<b>{name}</b> is a moderator of this Community.',
  nicknameDescription:
    'Choose a nickname for <b>{name}</b>. This will appear to you in your one-to-one and group conversations.',
  notificationsIosGroup: '{name} to {conversation_name}',
  notificationsIosRestart: 'You may have received messages while your {device} was restarting.',
  notificationsMostRecent: 'Most recent from {name}',
  notificationsMuteFor: 'Mute for {time_large}',
  notificationsMutedFor: 'Muted for {time_large}',
  notificationsMutedForTime: 'Muted until {date_time}',
  notificationsSystem: '{message_count} new messages in {conversation_count} conversations',
  onboardingBubbleCreatingAnAccountIsEasy:
    'Creating an account is quick, free and anonymous {emoji}',
  onboardingBubbleWelcomeToVessa: 'Welcome to Zelto App {emoji}',
  passwordErrorLength: 'Password must be between {min} and {max} characters long',
  rateVessaModalDescription:
    "We're glad that you like Zelto App! Your rating in the {storevariant} helps other people find it.",
  rateVessaModalDescriptionUpdated:
    "We're glad that you like Zelto App! Would you take a moment to rate it in the {storevariant}?",
  remainingCharactersOverTooltip: 'Reduce message length by {count}',
  screenshotTaken: '<b>{name}</b> took a screenshot.',
  searchMatchesNoneSpecific: 'No results found for {query}',
  setIcon: 'Set {icon}',
  systemInformationDesktop: 'System Information: {information}',
  tooltipAccountIdVisible:
    'The Account ID of <b>{name}</b> is visible based on your previous interactions',
  updateDownloading: 'Downloading update: {percent_loader}%',
  updateNewVersionDescription: 'A new version ({version}) of Zelto App is available.',
  updateVersion: 'Version {version}',
  updated: 'Last updated {relative_time} ago',
  urlOpenDescription:
    'Are you sure you want to open this URL in your browser?<br/><br/><b>{url}</b>',
  vessaNetworkDataPrice: 'Price data powered by CoinGecko<br/>Accurate at {date_time}',
  vessaNetworkDescription:
    'Messages are sent using the Zelto App Network. The network is comprised of nodes incentivized with Zelto App Token, which keeps Zelto App decentralized and secure. <span><b>Learn More</b> {icon}</span>',
} as const;
