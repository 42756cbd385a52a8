/*
 * Holds the Hausa texts that have named values to fill in, written as `{name}` or `{count}`, some
 * of them with simple markup for bold text and line breaks. The placeholders stay in the strings
 * when the module loads, and `loadTranslation` stores the table under `ha` in
 * `translationsSimpleWithArgs`. The one value put in at load time is the download page, which
 * comes from a shared constant. The translation test compares each text with the English one of
 * the same token, so a change to placeholders or tags on one side has to be made on the other too.
 */
import { NETWORK_DOWNLOAD_PAGE } from '../../download_pages';
import type { WithArgsTexts } from '../types';

/**
 * Values can move to where Hausa grammar wants them, since the test ignores order.
 * `accountIdShare` needs backticks: `${...}` is filled in at load, while `{account_id}` stays as
 * text. Elsewhere the curly ’ keeps an apostrophe from ending the quoted string. `wasu {count}`
 * means that many others besides the person named, so for four people it reads right with 3.
 * "ya/ta" covers he and she, as the text can't know which fits. `{disappearing_messages_type}`
 * follows "an", so its value must be a verb form that reads on from there. `{percent_loader}` is
 * followed by its own percent sign.
 */
export const simpleWithArgs: WithArgsTexts = {
  accountIdShare: `Sannu! Ina hira cikin sirri a Zelto App. Ku zo mu haɗu a can! ID na asusuna shi ne<br/><br/>{account_id}<br/><br/>Ku sauke ta a ${NETWORK_DOWNLOAD_PAGE}`,
  adminMorePromotedToAdmin: 'An naɗa <b>{name}</b> da <b>wasu {count}</b> admins.',
  adminPromoteDescription:
    'Kun tabbata kuna son naɗa <b>{name}</b> admin? Ba za a iya cire admins ba.',
  adminPromoteMoreDescription:
    'Kun tabbata kuna son naɗa <b>{name}</b> da <b>wasu {count}</b> admins? Ba za a iya cire admins ba.',
  adminPromoteTwoDescription:
    'Kun tabbata kuna son naɗa <b>{name}</b> da <b>{other_name}</b> admins? Ba za a iya cire admins ba.',
  adminPromotedToAdmin: 'An naɗa <b>{name}</b> admin.',
  adminPromotionFailedDescription: 'An kasa naɗa {name} admin a {group_name}',
  adminPromotionFailedDescriptionMultiple:
    'An kasa naɗa {name} da wasu {count} admins a {group_name}',
  adminPromotionFailedDescriptionTwo: 'An kasa naɗa {name} da {other_name} admins a {group_name}',
  adminRemoveFailed: 'An kasa cire {name} daga admin.',
  adminRemoveFailedMultiple: 'An kasa cire <b>{name}</b> da <b>wasu {count}</b> daga admin.',
  adminRemoveFailedOther: 'An kasa cire <b>{name}</b> da <b>{other_name}</b> daga admin.',
  adminRemovedUser: 'An cire <b>{name}</b> daga admin.',
  adminRemovedUserMultiple: 'An cire <b>{name}</b> da <b>wasu {count}</b> daga admin.',
  adminRemovedUserOther: 'An cire <b>{name}</b> da <b>{other_name}</b> daga admin.',
  adminTwoPromotedToAdmin: 'An naɗa <b>{name}</b> da <b>{other_name}</b> admins.',
  andMore: '+{count}',
  attachmentsAutoDownloadModalDescription:
    'Kuna son a riƙa sauke duk fayiloli daga <b>{conversation_name}</b> kai tsaye?',
  attachmentsClickToDownload: 'Danna don sauke {file_type}',
  attachmentsMedia: '{name} a {date_time}',
  attachmentsMediaSaved: '{name} ya/ta ajiye hoto ko bidiyo',
  attachmentsNotification: '{emoji} Fayil',
  attachmentsNotificationGroup: '{author}: {emoji} Fayil',
  attachmentsSendTo: 'Aika wa {name}',
  attachmentsTapToDownload: 'Taɓa don sauke {file_type}',
  blockBlockedUser: 'An toshe {name}',
  blockDescription:
    'Kun tabbata kuna son toshe <b>{name}</b>? Waɗanda kuka toshe ba za su iya aiko muku da buƙatar saƙo ko gayyatar rukuni ba, ko su kira ku.',
  blockUnblockName: 'Kun tabbata kuna son cire wa <b>{name}</b> toshewa?',
  blockUnblockNameMultiple:
    'Kun tabbata kuna son cire wa <b>{name}</b> da <b>wasu {count}</b> toshewa?',
  blockUnblockNameTwo: 'Kun tabbata kuna son cire wa <b>{name}</b> da wani mutum 1 toshewa?',
  blockUnblockedUser: 'An cire wa {name} toshewa',
  callsCalledYou: 'Kira daga {name}',
  callsIncoming: '{name} na kiranku',
  callsMicrophonePermissionsRequired:
    'Ba ku sami kiran <b>{name}</b> ba saboda Zelto App ba ta da izinin <b>makirufonku</b>.',
  callsMissedCallFrom: 'Kiran {name} da ba a ɗauka ba',
  callsYouCalled: 'Kun kira {name}',
  callsYouMissedCallPermissions:
    'Ba ku sami kiran <b>{name}</b> ba saboda ba ku kunna <b>Kiran murya da bidiyo</b> a saitunan sirri ba.',
  clearDataOpenWork:
    'Ba komai ne ya isa hanyar sadarwa ba tukuna. Idan kuka ci gaba yanzu, za ku iya rasa: {items}.',
  clearMessagesChatDescription:
    'Kun tabbata kuna son goge duk saƙonnin hirarku da <b>{name}</b> daga na’urarku?',
  clearMessagesChatDescriptionUpdated:
    'Kun tabbata kuna son goge duk saƙonnin hirarku da <b>{name}</b> a wannan na’urar?',
  clearMessagesCommunity:
    'Kun tabbata kuna son goge duk saƙonnin <b>{community_name}</b> daga na’urarku?',
  clearMessagesCommunityUpdated:
    'Kun tabbata kuna son goge duk saƙonnin <b>{community_name}</b> a wannan na’urar?',
  clearMessagesGroupAdminDescription: 'Kun tabbata kuna son goge duk saƙonnin <b>{group_name}</b>?',
  clearMessagesGroupAdminDescriptionUpdated:
    'Kun tabbata kuna son goge duk saƙonnin <b>{group_name}</b>?',
  clearMessagesGroupDescription:
    'Kun tabbata kuna son goge duk saƙonnin <b>{group_name}</b> daga na’urarku?',
  clearMessagesGroupDescriptionUpdated:
    'Kun tabbata kuna son goge duk saƙonnin <b>{group_name}</b> a wannan na’urar?',
  commitHashDesktop: 'Commit hash: {hash}',
  communityBanUserDescription:
    'Kun tabbata kuna son dakatar da <b>{name}</b> daga wannan al’ummar?',
  communityJoinDescription: 'Kun tabbata kuna son shiga {community_name}?',
  communityLeaveError: 'An kasa fita daga {community_name}',
  communityModLegacyHostedServer:
    'Wannan al’ummar na kan tsohuwar sabar, don haka ba za a iya canja matsayi a nan ba. {icon}',
  communityReadOnly: 'Karatu kawai za ku iya yi a wannan al’ummar. {icon}',
  communityUnbanUserDescription:
    'Kun tabbata kuna son cire wa <b>{name}</b> dakatarwa a wannan al’ummar?',
  communityUrlOpenEntered: 'Kuna cikin <b>{community_name}</b> tuni. Kuna son buɗe ta?',
  communityUrlOpenScanned:
    'Kun yi sikan ɗin URL na <b>{community_name}</b>, wadda kuke ciki tuni. Kuna son buɗe ta?',
  contactDeleteDescription:
    'Kun tabbata kuna son goge <b>{name}</b> daga abokan hulɗarku? Sabbin saƙonni daga <b>{name}</b> za su zo a matsayin buƙatar saƙo.',
  conversationsDeleteDescription:
    'Kun tabbata kuna son goge hirarku da <b>{name}</b>? Idan sabon saƙo ya zo, zai fara sabuwar hira.',
  conversationsEmpty: 'Babu saƙonni a {conversation_name}.',
  databaseRepaired:
    'Wani ɓangare na rumbun bayananku ya lalace. Saƙonnin da aka ceto: {count}. Abin da ba a iya karantawa ba ya ɓace. Za a adana fayil ɗin da ya lalace tsawon kwanaki 30.',
  deleteAfterLegacyDisappearingMessagesTheyChangedTimer:
    '<b>{name}</b> ya/ta saita lokacin saƙonni masu ɓacewa zuwa <b>{time}</b>',
  deleteContactDescription:
    'Kun tabbata kuna son goge <b>{name}</b> daga abokan hulɗarku?<br/><br/>Wannan zai goge hirarku, har da duk saƙonni da fayiloli. Idan <b>{name}</b> na son sake yi muku magana, saƙon zai zo a matsayin buƙatar saƙo.',
  deleteConversationDescription:
    'Kun tabbata kuna son goge hirarku da <b>{name}</b>?<br/>Wannan zai goge duk saƙonni da fayiloli har abada.',
  disappearingMessagesCountdownBig: 'Za a goge saƙon bayan {time_large}',
  disappearingMessagesCountdownBigMobile: 'Za a goge bayan {time_large}',
  disappearingMessagesCountdownBigSmall: 'Za a goge saƙon bayan {time_large} {time_small}',
  disappearingMessagesCountdownBigSmallMobile: 'Za a goge bayan {time_large} {time_small}',
  disappearingMessagesDisappear: 'Ɓacewa bayan an {disappearing_messages_type} - {time}',
  disappearingMessagesDisappearAfterReadState: 'Ɓacewa bayan karantawa - {time}',
  disappearingMessagesDisappearAfterSendState: 'Ɓacewa bayan aikawa - {time}',
  disappearingMessagesFollowSettingOn:
    'A sa saƙonninku su riƙa ɓacewa <b>{time}</b> bayan an <b>{disappearing_messages_type}</b> su?',
  disappearingMessagesLegacy:
    '<b>{name}</b> na amfani da tsohuwar sigar Zelto App. Saƙonni masu ɓacewa ba lallai su yi aiki yadda ya kamata ba.',
  disappearingMessagesSet:
    '<b>{name}</b> ya/ta saita saƙonni su riƙa ɓacewa {time} bayan an {disappearing_messages_type} su.',
  disappearingMessagesSetYou:
    '<b>Kun</b> saita saƙonni su riƙa ɓacewa {time} bayan an {disappearing_messages_type} su.',
  disappearingMessagesTurnedOff:
    '<b>{name}</b> ya/ta kashe saƙonni masu ɓacewa. Saƙonnin {name} ba za su ƙara ɓacewa ba.',
  disappearingMessagesTurnedOffGroup: '<b>{name}</b> ya/ta <b>kashe</b> saƙonni masu ɓacewa.',
  disappearingMessagesUpdated: '<b>{admin_name}</b> ya/ta sabunta saitunan saƙonni masu ɓacewa.',
  emojiReactsClearAll: 'Kun tabbata kuna son goge duk {emoji}?',
  emojiReactsHoverNameDesktop: 'Martani daga {name}: {emoji_name}',
  emojiReactsHoverNameTwoDesktop: '{name} da {other_name} sun yi martani da {emoji_name}',
  emojiReactsHoverTwoNameMultipleDesktop:
    '{name} da <span>wasu {count}</span> sun yi martani da {emoji_name}',
  emojiReactsHoverYouNameDesktop: 'Kun yi martani da {emoji_name}',
  emojiReactsHoverYouNameMultipleDesktop:
    'Ku da <span>wasu {count}</span> kun yi martani da {emoji_name}',
  emojiReactsHoverYouNameTwoDesktop: 'Ku da {name} kun yi martani da {emoji_name}',
  emojiReactsNotification: 'An yi martani da {emoji}',
  enjoyingVessaButtonNegative: 'Ba sosai ba {emoji}',
  enjoyingVessaButtonPositive: 'Eh, ina jin daɗinta {emoji}',
  failedResendInvite: 'An kasa sake aika gayyata wa <b>{name}</b> a <b>{group_name}</b>',
  failedResendInviteMultiple:
    'An kasa sake aika gayyata wa <b>{name}</b> da <b>wasu {count}</b> a <b>{group_name}</b>',
  failedResendInviteTwo:
    'An kasa sake aika gayyata wa <b>{name}</b> da <b>{other_name}</b> a <b>{group_name}</b>',
  failedResendPromotion: 'An kasa sake aika naɗi wa <b>{name}</b> a <b>{group_name}</b>',
  failedResendPromotionMultiple:
    'An kasa sake aika naɗi wa <b>{name}</b> da <b>wasu {count}</b> a <b>{group_name}</b>',
  failedResendPromotionTwo:
    'An kasa sake aika naɗi wa <b>{name}</b> da <b>{other_name}</b> a <b>{group_name}</b>',
  groupDeleteDescription:
    'Kun tabbata kuna son goge <b>{group_name}</b>?<br/><br/>Wannan zai cire duk mambobi, ya kuma goge duk abin da ke cikin rukunin.',
  groupDeleteDescriptionMember: 'Kun tabbata kuna son goge <b>{group_name}</b>?',
  groupDeletedMemberDescription: 'Wani admin ya goge {group_name}. Ba za ku iya ƙara aika saƙo ba.',
  groupErrorJoin: 'An kasa shiga <b>{group_name}</b>',
  groupInviteFailedMultiple:
    'An kasa gayyatar <b>{name}</b> da <b>wasu {count}</b> zuwa <b>{group_name}</b>',
  groupInviteFailedTwo:
    'An kasa gayyatar <b>{name}</b> da <b>{other_name}</b> zuwa <b>{group_name}</b>',
  groupInviteFailedUser: 'An kasa gayyatar <b>{name}</b> zuwa <b>{group_name}</b>',
  groupInviteReinvite: '<b>{name}</b> na gayyatarku ku dawo <b>{group_name}</b>, inda kuke admin.',
  groupInviteReinviteYou: 'An gayyace ku ku dawo <b>{group_name}</b>, inda kuke admin.',
  groupInviteYouAndMoreNew: 'An gayyace <b>ku</b> tare da <b>wasu {count}</b> zuwa rukunin.',
  groupInviteYouAndOtherNew: 'An gayyace <b>ku</b> tare da <b>{other_name}</b> zuwa rukunin.',
  groupLeaveDescription: 'Kun tabbata kuna son fita daga <b>{group_name}</b>?',
  groupLeaveDescriptionAdmin:
    'Kun tabbata kuna son fita daga <b>{group_name}</b>?<br/><br/>Ku kaɗai ne admin a ciki, don haka za a cire duk mambobi, a kuma goge duk abin da ke cikin rukunin.',
  groupLeaveErrorFailed: 'An kasa fita daga {group_name}',
  groupMemberInvitedHistory:
    'An gayyaci <b>{name}</b> zuwa rukunin, tare da damar ganin saƙonnin kwanaki 14 na ƙarshe.',
  groupMemberInvitedHistoryMultiple:
    'An gayyaci <b>{name}</b> da <b>wasu {count}</b> zuwa rukunin, tare da damar ganin saƙonnin kwanaki 14 na ƙarshe.',
  groupMemberInvitedHistoryTwo:
    'An gayyaci <b>{name}</b> da <b>{other_name}</b> zuwa rukunin, tare da damar ganin saƙonnin kwanaki 14 na ƙarshe.',
  groupMemberLeft: '<b>{name}</b> ya/ta fita daga rukunin.',
  groupMemberLeftMultiple: '<b>{name}</b> da <b>wasu {count}</b> sun fita daga rukunin.',
  groupMemberLeftTwo: '<b>{name}</b> da <b>{other_name}</b> sun fita daga rukunin.',
  groupMemberNew: 'An gayyaci <b>{name}</b> zuwa rukunin.',
  groupMemberNewHistory: 'An gayyaci <b>{name}</b> zuwa rukunin. An raba tsofaffin saƙonni.',
  groupMemberNewHistoryMultiple:
    'An gayyaci <b>{name}</b> da <b>wasu {count}</b> zuwa rukunin. An raba tsofaffin saƙonni.',
  groupMemberNewHistoryTwo:
    'An gayyaci <b>{name}</b> da <b>{other_name}</b> zuwa rukunin. An raba tsofaffin saƙonni.',
  groupMemberNewMultiple: 'An gayyaci <b>{name}</b> da <b>wasu {count}</b> zuwa rukunin.',
  groupMemberNewTwo: 'An gayyaci <b>{name}</b> da <b>{other_name}</b> zuwa rukunin.',
  groupMemberNewYouHistoryMultiple:
    'An gayyace <b>ku</b> tare da <b>wasu {count}</b> zuwa rukunin. An raba tsofaffin saƙonni.',
  groupMemberNewYouHistoryTwo:
    'An gayyace <b>ku</b> tare da <b>{other_name}</b> zuwa rukunin. An raba tsofaffin saƙonni.',
  groupMemberRemoveFailed: 'An kasa cire <b>{name}</b> daga <b>{group_name}</b>',
  groupMemberRemoveFailedMultiple:
    'An kasa cire <b>{name}</b> da <b>wasu {count}</b> daga <b>{group_name}</b>',
  groupMemberRemoveFailedOther:
    'An kasa cire <b>{name}</b> da <b>{other_name}</b> daga <b>{group_name}</b>',
  groupNameContainedUrlOpenCommunity:
    'Akwai URL na <b>{community_name}</b> a sunan wannan rukunin, kuma kuna cikinta tuni. Kuna son buɗe ta?',
  groupNameNew: 'Sunan rukunin yanzu shi ne {group_name}.',
  groupNoMessages: 'Babu saƙonni daga <b>{group_name}</b> tukuna. Ku aika saƙo don fara hira!',
  groupOnlyAdmin:
    'Ku kaɗai ne admin a <b>{group_name}</b>.<br/><br/>Idan babu admin, ba za a iya canja mambobinsa ko saitunansa ba.',
  groupOnlyAdminLeave:
    'Ku kaɗai ne admin a <b>{group_name}</b>.<br/><br/>Idan babu admin, ba za a iya canja mambobinsa ko saitunansa ba. Don ku fita ba tare da goge rukunin ba, ku fara naɗa wani admin.',
  groupPromotedYouMultiple: 'An naɗa <b>ku</b> tare da <b>wasu {count}</b> admins.',
  groupPromotedYouTwo: 'An naɗa <b>ku</b> tare da <b>{other_name}</b> admins.',
  groupRemoveDescription: 'Kun tabbata kuna son cire <b>{name}</b> daga <b>{group_name}</b>?',
  groupRemoveDescriptionMultiple:
    'Kun tabbata kuna son cire <b>{name}</b> da <b>wasu {count}</b> daga <b>{group_name}</b>?',
  groupRemoveDescriptionTwo:
    'Kun tabbata kuna son cire <b>{name}</b> da <b>{other_name}</b> daga <b>{group_name}</b>?',
  groupRemoved: 'An cire <b>{name}</b> daga rukunin.',
  groupRemovedMultiple: 'An cire <b>{name}</b> da <b>wasu {count}</b> daga rukunin.',
  groupRemovedTwo: 'An cire <b>{name}</b> da <b>{other_name}</b> daga rukunin.',
  groupRemovedYou: 'An cire ku daga <b>{group_name}</b>.',
  groupRemovedYouMultiple: 'An cire <b>ku</b> tare da <b>wasu {count}</b> daga rukunin.',
  groupRemovedYouTwo: 'An cire <b>ku</b> tare da <b>{other_name}</b> daga rukunin.',
  inviteNewMemberGroupLink:
    'Ku shigar da ID na asusu ko TNS, ko ku zaɓi abokin hulɗa, don gayyatar sabon mamba. {icon}',
  joinedCommunityOpen: 'Kun shiga <b>{community_name}</b>. Kuna son buɗe ta?',
  legacyGroupBeforeDeprecationAdmin:
    'An inganta rukunoni! Wannan tsohon rukunin zai zama na karatu kawai a ranar {date}. Ku sake ƙirƙirarsa don ci gaba da hira.',
  legacyGroupBeforeDeprecationMember:
    'An inganta rukunoni! Wannan tsohon rukunin zai zama na karatu kawai a ranar {date}. Ku nemi admin na rukunin ya sake ƙirƙirarsa don ci gaba da hira.',
  legacyGroupMemberNew: '<b>{name}</b> ya/ta shiga rukunin.',
  legacyGroupMemberNewMultiple: '<b>{name}</b> da <b>wasu {count}</b> sun shiga rukunin.',
  legacyGroupMemberNewYouMultiple: '<b>Ku</b> da <b>wasu {count}</b> kun shiga rukunin.',
  legacyGroupMemberNewYouOther: '<b>Ku</b> da <b>{other_name}</b> kun shiga rukunin.',
  legacyGroupMemberTwoNew: '<b>{name}</b> da <b>{other_name}</b> sun shiga rukunin.',
  membersInviteShareDescription:
    'Kuna son raba tsofaffin saƙonnin wannan rukunin da <b>{name}</b>?',
  membersInviteShareDescriptionMultiple:
    'Kuna son raba tsofaffin saƙonnin wannan rukunin da <b>{name}</b> da <b>wasu {count}</b>?',
  membersInviteShareDescriptionTwo:
    'Kuna son raba tsofaffin saƙonnin wannan rukunin da <b>{name}</b> da <b>{other_name}</b>?',
  messageNewDescriptionMobileLink:
    'Ku shigar da ID na asusun abokinku ko TNS, ko ku yi sikan ɗin lambar QR ɗinsa, don fara hira. {icon}',
  messageRequestGroupInvite: '<b>{name}</b> na gayyatarku zuwa <b>{group_name}</b>.',
  messageRequestYouHaveAccepted: 'Kun karɓi buƙatar saƙo daga <b>{name}</b>.',
  messageRequestsTurnedOff:
    '<b>{name}</b> ya/ta kashe buƙatun saƙo daga hirarrakin al’umma, don haka ba za ku iya aika saƙo ba.',
  messageSnippetGroup: '{author}: {message_snippet}',
  messageVoiceSnippet: '{emoji} Saƙon murya',
  messageVoiceSnippetGroup: '{author}: {emoji} Saƙon murya',
  modalMessageCharacterTooLongDescription: 'Saƙo ba ya wuce haruffa {limit}. Ku gajarta naku.',
  modalMessageTooLongDescription: 'Ku gajarta saƙonku zuwa haruffa {limit} ko ƙasa da haka.',
  nameAdminCommunities: '<b>{name}</b> na da matsayin admin a duk al’ummomin da ke wannan sabar.',
  nameAdminCommunity: '<b>{name}</b> na da matsayin admin a wannan al’ummar.',
  nameAdminGroup: '<b>{name}</b> na da matsayin admin a wannan rukunin.',
  nameModeratorCommunities: '<b>{name}</b> na sa ido a duk al’ummomin da ke wannan sabar.',
  nameModeratorCommunity: '<b>{name}</b> na sa ido a wannan al’ummar.',
  nicknameDescription:
    'Ku zaɓi laƙabi ga <b>{name}</b>. Ku kaɗai za ku gan shi, a hirarku ta mutum biyu da ta rukuni.',
  notificationsIosGroup: '{name} zuwa {conversation_name}',
  notificationsIosRestart: 'Mai yiwuwa saƙonni sun shigo yayin da {device} ɗinku ke sake tashi.',
  notificationsMostRecent: 'Saƙon ƙarshe daga {name}',
  notificationsMuteFor: 'Kashe sauti tsawon {time_large}',
  notificationsMutedFor: 'An kashe sauti tsawon {time_large}',
  notificationsMutedForTime: 'An kashe sauti har zuwa {date_time}',
  notificationsSystem: 'Sabbin saƙonni {message_count} a hirarraki {conversation_count}',
  onboardingBubbleCreatingAnAccountIsEasy:
    'Buɗe asusu da sauri, kyauta, ba tare da bayyana kanku ba {emoji}',
  onboardingBubbleWelcomeToVessa: 'Barka da zuwa Zelto App {emoji}',
  passwordErrorLength: 'Dole kalmar sirri ta kasance tsakanin haruffa {min} zuwa {max}',
  rateVessaModalDescription:
    'Mun ji daɗi da kuke son Zelto App! Makin da kuka ba ta a {storevariant} na taimaka wa wasu su same ta.',
  rateVessaModalDescriptionUpdated:
    'Mun ji daɗi da kuke son Zelto App! Za ku ɗan ba ta maki a {storevariant}?',
  remainingCharactersOverTooltip: 'Ku rage haruffa {count} daga saƙon',
  screenshotTaken: '<b>{name}</b> ya/ta ɗauki hoton allo.',
  searchMatchesNoneSpecific: 'Ba a sami komai game da {query} ba',
  setIcon: 'Saita {icon}',
  systemInformationDesktop: 'Bayanan na’ura: {information}',
  tooltipAccountIdVisible: 'Kuna iya ganin ID na asusun <b>{name}</b> saboda kun taɓa hulɗa a baya',
  updateDownloading: 'Ana sauke sabuntawa: {percent_loader}%',
  updateNewVersionDescription: 'Akwai sabuwar sigar Zelto App ({version}).',
  updateVersion: 'Siga ta {version}',
  updated: 'Sabuntawar ƙarshe: {relative_time} baya',
  urlOpenDescription: 'Kun tabbata kuna son buɗe wannan URL a burauzarku?<br/><br/><b>{url}</b>',
  vessaNetworkDataPrice: 'Farashi daga CoinGecko<br/>An sabunta: {date_time}',
  vessaNetworkDescription:
    'Ana aika saƙonni ta Hanyar sadarwar Zelto App. Nodes ne suka haɗa ta, ana kuma biyan su da Token na Zelto App. Hakan ne ke sa Zelto App ta kasance da tsaro, ba a hannun mutum ɗaya ba. <span><b>Ƙarin bayani</b> {icon}</span>',
};
