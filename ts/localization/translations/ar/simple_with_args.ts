/*
 * Holds the Arabic wording of texts that take arguments, keyed by token, as plain data with no
 * logic of its own. A token picks an entry, and `fillPlaceholders` later replaces each `{name}` in
 * it with an argument. `getSimpleStringWithArgs` uses the English text when a locale has no entry
 * for a token. The tags in the texts are kept by `tr` and removed by `tStripped`. Only the
 * download page is inserted while the module loads, through `${...}` in a template literal. The
 * single-brace `{account_id}` in that same literal is ordinary text until lookup time.
 */
import { NETWORK_DOWNLOAD_PAGE } from '../../download_pages';
import type { WithArgsTexts } from '../types';

export const simpleWithArgs: WithArgsTexts = {
  accountIdShare: `مرحبًا، أستخدم Zelto App للدردشة بخصوصية. انضم إليّ! معرّف حسابي هو<br/><br/>{account_id}<br/><br/>نزّل التطبيق من ${NETWORK_DOWNLOAD_PAGE}`,
  adminMorePromotedToAdmin: 'تمت ترقية <b>{name}</b> و<b>{count} آخرين</b> إلى مشرفين.',
  adminPromoteDescription: 'هل تريد حقًا ترقية <b>{name}</b> إلى مشرف؟ لا يمكن إزالة المشرفين.',
  adminPromoteMoreDescription:
    'هل تريد حقًا ترقية <b>{name}</b> و<b>{count} آخرين</b> إلى مشرفين؟ لا يمكن إزالة المشرفين.',
  adminPromoteTwoDescription:
    'هل تريد حقًا ترقية <b>{name}</b> و<b>{other_name}</b> إلى مشرفين؟ لا يمكن إزالة المشرفين.',
  adminPromotedToAdmin: 'تمت ترقية <b>{name}</b> إلى مشرف.',
  adminPromotionFailedDescription: 'تعذّرت ترقية {name} في {group_name}',
  adminPromotionFailedDescriptionMultiple: 'تعذّرت ترقية {name} و{count} آخرين في {group_name}',
  adminPromotionFailedDescriptionTwo: 'تعذّرت ترقية {name} و{other_name} في {group_name}',
  adminRemoveFailed: 'تعذّرت إزالة {name} من الإشراف.',
  adminRemoveFailedMultiple: 'تعذّرت إزالة <b>{name}</b> و<b>{count} آخرين</b> من الإشراف.',
  adminRemoveFailedOther: 'تعذّرت إزالة <b>{name}</b> و<b>{other_name}</b> من الإشراف.',
  adminRemovedUser: 'تمت إزالة <b>{name}</b> من الإشراف.',
  adminRemovedUserMultiple: 'تمت إزالة <b>{name}</b> و<b>{count} آخرين</b> من الإشراف.',
  adminRemovedUserOther: 'تمت إزالة <b>{name}</b> و<b>{other_name}</b> من الإشراف.',
  adminTwoPromotedToAdmin: 'تمت ترقية <b>{name}</b> و<b>{other_name}</b> إلى مشرفين.',
  andMore: '\u200E+{count}',
  attachmentsAutoDownloadModalDescription:
    'هل تريد تنزيل جميع الملفات من <b>{conversation_name}</b> تلقائيًا؟',
  attachmentsClickToDownload: 'انقر لتنزيل {file_type}',
  attachmentsMedia: '{name} في {date_time}',
  attachmentsMediaSaved: 'تم حفظ الوسائط بواسطة {name}',
  attachmentsNotification: '{emoji} مرفق',
  attachmentsNotificationGroup: '{author}: {emoji} مرفق',
  attachmentsSendTo: 'إرسال إلى {name}',
  attachmentsTapToDownload: 'اضغط لتنزيل {file_type}',
  blockBlockedUser: 'تم حظر {name}',
  blockDescription:
    'هل تريد حقًا حظر <b>{name}</b>؟ لا يمكن للمستخدمين المحظورين إرسال طلبات مراسلة أو دعوات مجموعات إليك أو الاتصال بك.',
  blockUnblockName: 'هل تريد حقًا إلغاء حظر <b>{name}</b>؟',
  blockUnblockNameMultiple: 'هل تريد حقًا إلغاء حظر <b>{name}</b> و<b>{count} آخرين</b>؟',
  blockUnblockNameTwo: 'هل تريد حقًا إلغاء حظر <b>{name}</b> وشخص آخر؟',
  blockUnblockedUser: 'أُلغي حظر {name}',
  callsCalledYou: 'اتصل بك {name}',
  callsIncoming: 'مكالمة واردة من {name}',
  callsMicrophonePermissionsRequired:
    'فاتتك مكالمة من <b>{name}</b> لأن Zelto App لا يملك إذن الوصول إلى <b>الميكروفون</b>.',
  callsMissedCallFrom: 'مكالمة فائتة من {name}',
  callsYouCalled: 'مكالمة صادرة إلى {name}',
  callsYouMissedCallPermissions:
    'فاتتك مكالمة من <b>{name}</b> لأنك لم تفعّل <b>مكالمات الصوت والفيديو</b> في إعدادات الخصوصية.',
  clearDataOpenWork: 'لم يصل كل شيء إلى الشبكة بعد. إذا تابعت الآن، فقد تفقد: {items}.',
  clearMessagesChatDescription: 'هل تريد حقًا مسح جميع رسائل محادثتك مع <b>{name}</b> من جهازك؟',
  clearMessagesChatDescriptionUpdated:
    'هل تريد حقًا مسح جميع رسائل محادثتك مع <b>{name}</b> على هذا الجهاز؟',
  clearMessagesCommunity: 'هل تريد حقًا مسح جميع رسائل <b>{community_name}</b> من جهازك؟',
  clearMessagesCommunityUpdated:
    'هل تريد حقًا مسح جميع رسائل <b>{community_name}</b> على هذا الجهاز؟',
  clearMessagesGroupAdminDescription: 'هل تريد حقًا مسح جميع رسائل <b>{group_name}</b>؟',
  clearMessagesGroupAdminDescriptionUpdated: 'هل تريد حقًا مسح جميع رسائل <b>{group_name}</b>؟',
  clearMessagesGroupDescription: 'هل تريد حقًا مسح جميع رسائل <b>{group_name}</b> من جهازك؟',
  clearMessagesGroupDescriptionUpdated:
    'هل تريد حقًا مسح جميع رسائل <b>{group_name}</b> على هذا الجهاز؟',
  commitHashDesktop: 'معرّف النسخة البرمجية: {hash}',
  communityBanUserDescription: 'هل تريد حقًا حظر <b>{name}</b> من هذا المجتمع؟',
  communityJoinDescription: 'هل تريد حقًا الانضمام إلى {community_name}؟',
  communityLeaveError: 'تعذّرت مغادرة {community_name}',
  communityModLegacyHostedServer:
    'يعمل هذا المجتمع على خادم قديم، لذا لا يمكن تغيير الأدوار هنا. {icon}',
  communityReadOnly: 'يمكنك القراءة فقط في هذا المجتمع. {icon}',
  communityUnbanUserDescription: 'هل تريد حقًا رفع الحظر عن <b>{name}</b> في هذا المجتمع؟',
  communityUrlOpenEntered: 'لقد انضممت إلى <b>{community_name}</b> بالفعل. هل تريد فتحه؟',
  communityUrlOpenScanned:
    'لقد مسحت رمز مجتمع <b>{community_name}</b>، وقد انضممت إليه بالفعل. هل تريد فتحه؟',
  contactDeleteDescription:
    'هل تريد حقًا حذف <b>{name}</b> من جهات اتصالك؟ ستصلك الرسائل الجديدة من <b>{name}</b> كطلب مراسلة.',
  conversationsDeleteDescription:
    'هل تريد حقًا حذف محادثتك مع <b>{name}</b>؟ أي رسائل جديدة من هذا الشخص ستبدأ محادثة جديدة.',
  conversationsEmpty: 'لا توجد رسائل في {conversation_name}.',
  databaseRepaired:
    'كان جزء من قاعدة بياناتك تالفًا. عدد الرسائل التي أُنقذت: {count}. ما تعذّرت قراءته مفقود. يُحتفظ بالملف التالف لمدة 30 يومًا.',
  deleteAfterLegacyDisappearingMessagesTheyChangedTimer:
    'غيّر <b>{name}</b> مؤقت الرسائل ذاتية الاختفاء إلى <b>{time}</b>',
  deleteContactDescription:
    'هل تريد حقًا حذف <b>{name}</b> من جهات اتصالك؟<br/><br/>سيؤدي هذا إلى حذف محادثتكما بجميع رسائلها ومرفقاتها. ستظهر الرسائل اللاحقة من <b>{name}</b> كطلب مراسلة.',
  deleteConversationDescription:
    'هل تريد حقًا حذف محادثتك مع <b>{name}</b>؟<br/>سيؤدي هذا إلى حذف جميع الرسائل والمرفقات نهائيًا.',
  disappearingMessagesCountdownBig: 'ستُحذف الرسالة بعد {time_large}',
  disappearingMessagesCountdownBigMobile: 'حذف تلقائي بعد {time_large}',
  disappearingMessagesCountdownBigSmall: 'ستُحذف الرسالة بعد {time_large} {time_small}',
  disappearingMessagesCountdownBigSmallMobile: 'حذف تلقائي بعد {time_large} {time_small}',
  disappearingMessagesDisappear: 'الاختفاء بعد {disappearing_messages_type} - {time}',
  disappearingMessagesDisappearAfterReadState: 'الاختفاء بعد القراءة - {time}',
  disappearingMessagesDisappearAfterSendState: 'الاختفاء بعد الإرسال - {time}',
  disappearingMessagesFollowSettingOn:
    'هل تريد أن تختفي رسائلك بعد <b>{time}</b> من <b>{disappearing_messages_type}</b>؟',
  disappearingMessagesLegacy:
    'يستخدم <b>{name}</b> إصدارًا قديمًا من Zelto App. قد لا تعمل الرسائل ذاتية الاختفاء كما هو متوقع.',
  disappearingMessagesSet:
    'اختار <b>{name}</b> أن تختفي الرسائل بعد {time} من {disappearing_messages_type}.',
  disappearingMessagesSetYou:
    'لقد <b>اخترت</b> أن تختفي الرسائل بعد {time} من {disappearing_messages_type}.',
  disappearingMessagesTurnedOff:
    'أوقف <b>{name}</b> الرسائل ذاتية الاختفاء. لن تختفي الرسائل التي يرسلها بعد الآن.',
  disappearingMessagesTurnedOffGroup: '<b>أوقف</b> <b>{name}</b> الرسائل ذاتية الاختفاء.',
  disappearingMessagesUpdated: 'حدّث <b>{admin_name}</b> إعدادات الرسائل ذاتية الاختفاء.',
  emojiReactsClearAll: 'هل تريد حقًا مسح جميع تفاعلات {emoji}؟',
  emojiReactsHoverNameDesktop: 'تفاعل {name} بـ {emoji_name}',
  emojiReactsHoverNameTwoDesktop: 'تفاعل {name} و{other_name} بـ {emoji_name}',
  emojiReactsHoverTwoNameMultipleDesktop:
    'تفاعل {name} و<span>{count} آخرون</span> بـ {emoji_name}',
  emojiReactsHoverYouNameDesktop: 'لقد تفاعلت بـ {emoji_name}',
  emojiReactsHoverYouNameMultipleDesktop: 'تفاعلت أنت و<span>{count} آخرون</span> بـ {emoji_name}',
  emojiReactsHoverYouNameTwoDesktop: 'تفاعلت أنت و{name} بـ {emoji_name}',
  emojiReactsNotification: 'تفاعل بـ {emoji}',
  enjoyingVessaButtonNegative: 'ليس كثيرًا {emoji}',
  enjoyingVessaButtonPositive: 'نعم، يعجبني {emoji}',
  failedResendInvite: 'تعذّرت إعادة إرسال الدعوة إلى <b>{name}</b> في <b>{group_name}</b>',
  failedResendInviteMultiple:
    'تعذّرت إعادة إرسال الدعوات إلى <b>{name}</b> و<b>{count} آخرين</b> في <b>{group_name}</b>',
  failedResendInviteTwo:
    'تعذّرت إعادة إرسال الدعوتين إلى <b>{name}</b> و<b>{other_name}</b> في <b>{group_name}</b>',
  failedResendPromotion: 'تعذّرت إعادة إرسال الترقية إلى <b>{name}</b> في <b>{group_name}</b>',
  failedResendPromotionMultiple:
    'تعذّرت إعادة إرسال الترقيات إلى <b>{name}</b> و<b>{count} آخرين</b> في <b>{group_name}</b>',
  failedResendPromotionTwo:
    'تعذّرت إعادة إرسال الترقيتين إلى <b>{name}</b> و<b>{other_name}</b> في <b>{group_name}</b>',
  groupDeleteDescription:
    'هل تريد حقًا حذف <b>{group_name}</b>؟<br/><br/>سيؤدي هذا إلى إزالة جميع الأعضاء وحذف محتوى المجموعة بالكامل.',
  groupDeleteDescriptionMember: 'هل تريد حقًا حذف <b>{group_name}</b>؟',
  groupDeletedMemberDescription:
    'تم حذف مجموعة {group_name} بواسطة أحد مشرفيها. لن تتمكن من إرسال المزيد من الرسائل.',
  groupErrorJoin: 'تعذّر الانضمام إلى <b>{group_name}</b>',
  groupInviteFailedMultiple:
    'تعذّرت دعوة <b>{name}</b> و<b>{count} آخرين</b> إلى <b>{group_name}</b>',
  groupInviteFailedTwo: 'تعذّرت دعوة <b>{name}</b> و<b>{other_name}</b> إلى <b>{group_name}</b>',
  groupInviteFailedUser: 'تعذّرت دعوة <b>{name}</b> إلى <b>{group_name}</b>',
  groupInviteReinvite:
    'دعاك <b>{name}</b> للانضمام مجددًا إلى مجموعة <b>{group_name}</b> التي تشرف عليها.',
  groupInviteReinviteYou:
    'تمت دعوتك للانضمام مجددًا إلى مجموعة <b>{group_name}</b> التي تشرف عليها.',
  groupInviteYouAndMoreNew: 'تمت دعوتك <b>أنت</b> و<b>{count} آخرين</b> للانضمام إلى المجموعة.',
  groupInviteYouAndOtherNew: 'تمت دعوتك <b>أنت</b> و<b>{other_name}</b> للانضمام إلى المجموعة.',
  groupLeaveDescription: 'هل تريد حقًا مغادرة <b>{group_name}</b>؟',
  groupLeaveDescriptionAdmin:
    'هل تريد حقًا مغادرة <b>{group_name}</b>؟<br/><br/>أنت المشرف الوحيد فيها، لذا سيُزال جميع الأعضاء وسيُحذف محتوى المجموعة بالكامل.',
  groupLeaveErrorFailed: 'تعذّرت مغادرة {group_name}',
  groupMemberInvitedHistory:
    'تمت دعوة <b>{name}</b> للانضمام إلى المجموعة مع إمكانية الاطلاع على رسائل آخر 14 يومًا.',
  groupMemberInvitedHistoryMultiple:
    'تمت دعوة <b>{name}</b> و<b>{count} آخرين</b> للانضمام إلى المجموعة مع إمكانية الاطلاع على رسائل آخر 14 يومًا.',
  groupMemberInvitedHistoryTwo:
    'تمت دعوة <b>{name}</b> و<b>{other_name}</b> للانضمام إلى المجموعة مع إمكانية الاطلاع على رسائل آخر 14 يومًا.',
  groupMemberLeft: 'غادر <b>{name}</b> المجموعة.',
  groupMemberLeftMultiple: 'غادر <b>{name}</b> و<b>{count} آخرون</b> المجموعة.',
  groupMemberLeftTwo: 'غادر <b>{name}</b> و<b>{other_name}</b> المجموعة.',
  groupMemberNew: 'تمت دعوة <b>{name}</b> للانضمام إلى المجموعة.',
  groupMemberNewHistory: 'تمت دعوة <b>{name}</b> للانضمام إلى المجموعة. تمت مشاركة سجل المحادثة.',
  groupMemberNewHistoryMultiple:
    'تمت دعوة <b>{name}</b> و<b>{count} آخرين</b> للانضمام إلى المجموعة. تمت مشاركة سجل المحادثة.',
  groupMemberNewHistoryTwo:
    'تمت دعوة <b>{name}</b> و<b>{other_name}</b> للانضمام إلى المجموعة. تمت مشاركة سجل المحادثة.',
  groupMemberNewMultiple: 'تمت دعوة <b>{name}</b> و<b>{count} آخرين</b> للانضمام إلى المجموعة.',
  groupMemberNewTwo: 'تمت دعوة <b>{name}</b> و<b>{other_name}</b> للانضمام إلى المجموعة.',
  groupMemberNewYouHistoryMultiple:
    'تمت دعوتك <b>أنت</b> و<b>{count} آخرين</b> للانضمام إلى المجموعة. تمت مشاركة سجل المحادثة.',
  groupMemberNewYouHistoryTwo:
    'تمت دعوتك <b>أنت</b> و<b>{other_name}</b> للانضمام إلى المجموعة. تمت مشاركة سجل المحادثة.',
  groupMemberRemoveFailed: 'تعذّرت إزالة <b>{name}</b> من <b>{group_name}</b>',
  groupMemberRemoveFailedMultiple:
    'تعذّرت إزالة <b>{name}</b> و<b>{count} آخرين</b> من <b>{group_name}</b>',
  groupMemberRemoveFailedOther:
    'تعذّرت إزالة <b>{name}</b> و<b>{other_name}</b> من <b>{group_name}</b>',
  groupNameContainedUrlOpenCommunity:
    'يتضمن اسم هذه المجموعة رابط مجتمع <b>{community_name}</b>، وقد انضممت إليه بالفعل. هل تريد فتحه؟',
  groupNameNew: 'أصبح اسم المجموعة {group_name}.',
  groupNoMessages: 'لا توجد رسائل من <b>{group_name}</b> بعد. أرسل رسالة لبدء المحادثة!',
  groupOnlyAdmin:
    'أنت المشرف الوحيد في <b>{group_name}</b>.<br/><br/>من دون مشرف، لا يمكن تغيير أعضائها وإعداداتها.',
  groupOnlyAdminLeave:
    'أنت المشرف الوحيد في <b>{group_name}</b>.<br/><br/>من دون مشرف، لا يمكن تغيير أعضائها وإعداداتها. للمغادرة من دون حذف المجموعة، عيّن مشرفًا آخر أولًا.',
  groupPromotedYouMultiple: 'تمت ترقيتك <b>أنت</b> و<b>{count} آخرين</b> إلى مشرفين.',
  groupPromotedYouTwo: 'تمت ترقيتك <b>أنت</b> و<b>{other_name}</b> إلى مشرفين.',
  groupRemoveDescription: 'هل تريد حقًا إزالة <b>{name}</b> من <b>{group_name}</b>؟',
  groupRemoveDescriptionMultiple:
    'هل تريد حقًا إزالة <b>{name}</b> و<b>{count} آخرين</b> من <b>{group_name}</b>؟',
  groupRemoveDescriptionTwo:
    'هل تريد حقًا إزالة <b>{name}</b> و<b>{other_name}</b> من <b>{group_name}</b>؟',
  groupRemoved: 'تمت إزالة <b>{name}</b> من المجموعة.',
  groupRemovedMultiple: 'تمت إزالة <b>{name}</b> و<b>{count} آخرين</b> من المجموعة.',
  groupRemovedTwo: 'تمت إزالة <b>{name}</b> و<b>{other_name}</b> من المجموعة.',
  groupRemovedYou: 'تمت إزالتك من <b>{group_name}</b>.',
  groupRemovedYouMultiple: 'تمت إزالتك <b>أنت</b> و<b>{count} آخرين</b> من المجموعة.',
  groupRemovedYouTwo: 'تمت إزالتك <b>أنت</b> و<b>{other_name}</b> من المجموعة.',
  inviteNewMemberGroupLink:
    'أدخل معرّف الحساب أو اسم TNS، أو اختر جهة اتصال، لدعوة عضو جديد. {icon}',
  joinedCommunityOpen: 'لقد انضممت إلى <b>{community_name}</b>. هل تريد فتحه؟',
  legacyGroupBeforeDeprecationAdmin:
    'طوّرنا المجموعات! ستصبح هذه المجموعة القديمة للقراءة فقط في {date}. أعد إنشاءها لمواصلة الدردشة.',
  legacyGroupBeforeDeprecationMember:
    'طوّرنا المجموعات! ستصبح هذه المجموعة القديمة للقراءة فقط في {date}. اطلب من مشرف المجموعة إعادة إنشائها لمواصلة الدردشة.',
  legacyGroupMemberNew: 'انضم <b>{name}</b> إلى المجموعة.',
  legacyGroupMemberNewMultiple: 'انضم <b>{name}</b> و<b>{count} آخرون</b> إلى المجموعة.',
  legacyGroupMemberNewYouMultiple: 'انضممت <b>أنت</b> و<b>{count} آخرون</b> إلى المجموعة.',
  legacyGroupMemberNewYouOther: 'انضممت <b>أنت</b> و<b>{other_name}</b> إلى المجموعة.',
  legacyGroupMemberTwoNew: 'انضم <b>{name}</b> و<b>{other_name}</b> إلى المجموعة.',
  membersInviteShareDescription: 'هل تريد مشاركة سجل رسائل هذه المجموعة مع <b>{name}</b>؟',
  membersInviteShareDescriptionMultiple:
    'هل تريد مشاركة سجل رسائل هذه المجموعة مع <b>{name}</b> و<b>{count} آخرين</b>؟',
  membersInviteShareDescriptionTwo:
    'هل تريد مشاركة سجل رسائل هذه المجموعة مع <b>{name}</b> و<b>{other_name}</b>؟',
  messageNewDescriptionMobileLink:
    'أدخل معرّف حساب صديقك أو اسم TNS الخاص به، أو امسح رمز QR الخاص به، لبدء محادثة. {icon}',
  messageRequestGroupInvite: 'دعاك <b>{name}</b> للانضمام إلى <b>{group_name}</b>.',
  messageRequestYouHaveAccepted: 'لقد قبلت طلب المراسلة من <b>{name}</b>.',
  messageRequestsTurnedOff:
    'أوقف <b>{name}</b> طلبات المراسلة من محادثات المجتمعات، لذا لا يمكنك إرسال رسالة إليه.',
  messageSnippetGroup: '{author}: {message_snippet}',
  messageVoiceSnippet: '{emoji} رسالة صوتية',
  messageVoiceSnippetGroup: '{author}: {emoji} رسالة صوتية',
  modalMessageCharacterTooLongDescription:
    'الحد الأقصى لطول الرسالة هو {limit} حرف. يُرجى تقصير رسالتك.',
  modalMessageTooLongDescription: 'يُرجى تقصير رسالتك إلى {limit} حرف أو أقل.',
  nameAdminCommunities: '<b>{name}</b> مشرف على جميع المجتمعات في هذا الخادم.',
  nameAdminCommunity: '<b>{name}</b> مشرف في هذا المجتمع.',
  nameAdminGroup: '<b>{name}</b> مشرف في هذه المجموعة.',
  nameModeratorCommunities: '<b>{name}</b> مراقب في جميع المجتمعات في هذا الخادم.',
  nameModeratorCommunity: '<b>{name}</b> مراقب في هذا المجتمع.',
  nicknameDescription: 'اختر لقبًا لـ <b>{name}</b>. سيظهر لك في محادثاتك الفردية والجماعية.',
  notificationsIosGroup: '{name} إلى {conversation_name}',
  notificationsIosRestart: 'ربما وصلتك رسائل أثناء إعادة تشغيل {device}.',
  notificationsMostRecent: 'الأحدث من {name}',
  notificationsMuteFor: 'كتم لمدة {time_large}',
  notificationsMutedFor: 'مكتومة لمدة {time_large}',
  notificationsMutedForTime: 'مكتومة حتى {date_time}',
  notificationsSystem: 'رسائل جديدة: {message_count} (المحادثات: {conversation_count})',
  onboardingBubbleCreatingAnAccountIsEasy: 'إنشاء الحساب سريع ومجاني ولا يكشف هويتك {emoji}',
  onboardingBubbleWelcomeToVessa: 'مرحبًا بك في Zelto App {emoji}',
  passwordErrorLength: 'يجب أن يتراوح طول كلمة المرور بين {min} و{max} حرفًا',
  rateVessaModalDescription:
    'يسعدنا أن Zelto App يعجبك! يساعد تقييمك في {storevariant} الآخرين على العثور عليه.',
  rateVessaModalDescriptionUpdated:
    'يسعدنا أن Zelto App يعجبك! هل لديك لحظة لتقييمه في {storevariant}؟',
  remainingCharactersOverTooltip: 'قصّر الرسالة بمقدار {count}',
  screenshotTaken: 'التقط <b>{name}</b> لقطة شاشة.',
  searchMatchesNoneSpecific: 'لم يُعثر على نتائج عن {query}',
  setIcon: 'تعيين {icon}',
  systemInformationDesktop: 'معلومات النظام: {information}',
  tooltipAccountIdVisible: 'يظهر لك معرّف حساب <b>{name}</b> بناءً على تواصلكما السابق',
  updateDownloading: 'جارٍ تنزيل التحديث: {percent_loader}%',
  updateNewVersionDescription: 'يتوفر إصدار جديد ({version}) من Zelto App.',
  updateVersion: 'الإصدار {version}',
  updated: 'آخر تحديث قبل {relative_time}',
  urlOpenDescription: 'هل تريد حقًا فتح هذا الرابط في متصفحك؟<br/><br/><b>{url}</b>',
  vessaNetworkDataPrice: 'بيانات الأسعار من CoinGecko<br/>دقيقة حتى {date_time}',
  vessaNetworkDescription:
    'تُرسل الرسائل عبر شبكة Zelto App. تتألف الشبكة من عُقد تُكافأ بعملة Zelto App، ما يبقي Zelto App لامركزيًا وآمنًا. <span><b>معرفة المزيد</b> {icon}</span>',
};
