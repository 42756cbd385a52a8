import { NETWORK_DOWNLOAD_PAGE } from '../../download_pages';
import type { WithArgsTexts } from '../types';

export const simpleWithArgs: WithArgsTexts = {
  accountIdShare: `Salut ! Je discute en privé sur Zelto App. On s’y retrouve ? Mon ID de compte :<br/><br/>{account_id}<br/><br/>Pour télécharger l’application : ${NETWORK_DOWNLOAD_PAGE}`,
  adminMorePromotedToAdmin:
    '<b>{name}</b> et <b>{count} autres personnes</b> sont maintenant admins.',
  adminPromoteDescription:
    'Voulez-vous vraiment nommer <b>{name}</b> admin ? Les admins ne peuvent pas être retirés.',
  adminPromoteMoreDescription:
    'Voulez-vous vraiment nommer <b>{name}</b> et <b>{count} autres personnes</b> admins ? Les admins ne peuvent pas être retirés.',
  adminPromoteTwoDescription:
    'Voulez-vous vraiment nommer <b>{name}</b> et <b>{other_name}</b> admins ? Les admins ne peuvent pas être retirés.',
  adminPromotedToAdmin: '<b>{name}</b> est maintenant admin.',
  adminPromotionFailedDescription: 'Impossible de nommer {name} admin dans {group_name}',
  adminPromotionFailedDescriptionMultiple:
    'Impossible de nommer {name} et {count} autres personnes admins dans {group_name}',
  adminPromotionFailedDescriptionTwo:
    'Impossible de nommer {name} et {other_name} admins dans {group_name}',
  adminRemoveFailed: 'Impossible de retirer le rôle d’admin à {name}.',
  adminRemoveFailedMultiple:
    'Impossible de retirer le rôle d’admin à <b>{name}</b> et à <b>{count} autres personnes</b>.',
  adminRemoveFailedOther:
    'Impossible de retirer le rôle d’admin à <b>{name}</b> et à <b>{other_name}</b>.',
  adminRemovedUser: '<b>{name}</b> n’est plus admin.',
  adminRemovedUserMultiple: '<b>{name}</b> et <b>{count} autres personnes</b> ne sont plus admins.',
  adminRemovedUserOther: '<b>{name}</b> et <b>{other_name}</b> ne sont plus admins.',
  adminTwoPromotedToAdmin: '<b>{name}</b> et <b>{other_name}</b> sont maintenant admins.',
  andMore: '+{count}',
  attachmentsAutoDownloadModalDescription:
    'Voulez-vous télécharger automatiquement tous les fichiers de <b>{conversation_name}</b> ?',
  attachmentsClickToDownload: 'Cliquez pour télécharger : {file_type}',
  attachmentsMedia: '{name}, le {date_time}',
  attachmentsMediaSaved: '{name} a enregistré un média',
  attachmentsNotification: '{emoji} Pièce jointe',
  attachmentsNotificationGroup: '{author} : {emoji} Pièce jointe',
  attachmentsSendTo: 'Envoyer à {name}',
  attachmentsTapToDownload: 'Touchez pour télécharger : {file_type}',
  blockBlockedUser: 'Vous avez bloqué {name}',
  blockDescription:
    'Voulez-vous vraiment bloquer <b>{name}</b> ? Les personnes bloquées ne peuvent pas vous envoyer de demandes de message ni d’invitations de groupe, ni vous appeler.',
  blockUnblockName: 'Voulez-vous vraiment débloquer <b>{name}</b> ?',
  blockUnblockNameMultiple:
    'Voulez-vous vraiment débloquer <b>{name}</b> et <b>{count} autres personnes</b> ?',
  blockUnblockNameTwo: 'Voulez-vous vraiment débloquer <b>{name}</b> et 1 autre personne ?',
  blockUnblockedUser: 'Vous avez débloqué {name}',
  callsCalledYou: 'Appel reçu de {name}',
  callsIncoming: 'Appel entrant de {name}',
  callsMicrophonePermissionsRequired:
    'Vous avez manqué un appel de <b>{name}</b>, car Zelto App n’a pas accès à votre <b>microphone</b>.',
  callsMissedCallFrom: 'Appel manqué de {name}',
  callsYouCalled: 'Vous avez appelé {name}',
  callsYouMissedCallPermissions:
    'Vous avez manqué un appel de <b>{name}</b>, car les <b>appels vocaux et vidéo</b> ne sont pas activés dans vos paramètres de confidentialité.',
  clearDataOpenWork:
    'Tout n’est pas encore arrivé sur le réseau. Si vous continuez maintenant, vous risquez de perdre : {items}.',
  clearMessagesChatDescription:
    'Voulez-vous vraiment effacer de votre appareil tous les messages de votre conversation avec <b>{name}</b> ?',
  clearMessagesChatDescriptionUpdated:
    'Voulez-vous vraiment effacer tous les messages de votre conversation avec <b>{name}</b> sur cet appareil ?',
  clearMessagesCommunity:
    'Voulez-vous vraiment effacer de votre appareil tous les messages de <b>{community_name}</b> ?',
  clearMessagesCommunityUpdated:
    'Voulez-vous vraiment effacer tous les messages de <b>{community_name}</b> sur cet appareil ?',
  clearMessagesGroupAdminDescription:
    'Voulez-vous vraiment effacer tous les messages de <b>{group_name}</b> ?',
  clearMessagesGroupAdminDescriptionUpdated:
    'Voulez-vous vraiment effacer tous les messages de <b>{group_name}</b> ?',
  clearMessagesGroupDescription:
    'Voulez-vous vraiment effacer de votre appareil tous les messages de <b>{group_name}</b> ?',
  clearMessagesGroupDescriptionUpdated:
    'Voulez-vous vraiment effacer tous les messages de <b>{group_name}</b> sur cet appareil ?',
  commitHashDesktop: 'Hash du commit : {hash}',
  communityBanUserDescription: 'Voulez-vous vraiment bannir <b>{name}</b> de cette communauté ?',
  communityJoinDescription: 'Voulez-vous vraiment rejoindre {community_name} ?',
  communityLeaveError: 'Impossible de quitter {community_name}',
  communityModLegacyHostedServer:
    'Cette communauté tourne sur un ancien serveur : les rôles ne peuvent pas y être modifiés. {icon}',
  communityReadOnly: 'Vous pouvez seulement lire dans cette communauté. {icon}',
  communityUnbanUserDescription:
    'Voulez-vous vraiment débannir <b>{name}</b> de cette communauté ?',
  communityUrlOpenEntered: 'Vous êtes déjà dans <b>{community_name}</b>. Voulez-vous l’ouvrir ?',
  communityUrlOpenScanned:
    'Vous avez scanné l’URL de <b>{community_name}</b>, dont vous êtes déjà membre. Voulez-vous l’ouvrir ?',
  contactDeleteDescription:
    'Voulez-vous vraiment supprimer <b>{name}</b> de vos contacts ? Les nouveaux messages de <b>{name}</b> arriveront sous forme de demande de message.',
  conversationsDeleteDescription:
    'Voulez-vous vraiment supprimer votre conversation avec <b>{name}</b> ? Ses nouveaux messages ouvriront une nouvelle conversation.',
  conversationsEmpty: 'Il n’y a aucun message dans {conversation_name}.',
  databaseRepaired:
    'Une partie de votre base de données était endommagée. Messages récupérés : {count}. Ce qui n’a pas pu être lu est perdu. Le fichier endommagé est conservé pendant 30 jours.',
  deleteAfterLegacyDisappearingMessagesTheyChangedTimer:
    '<b>{name}</b> a réglé le minuteur des messages éphémères sur <b>{time}</b>',
  deleteContactDescription:
    'Voulez-vous vraiment supprimer <b>{name}</b> de vos contacts ?<br/><br/>Votre conversation sera supprimée, avec tous ses messages et pièces jointes. Les prochains messages de <b>{name}</b> arriveront sous forme de demande de message.',
  deleteConversationDescription:
    'Voulez-vous vraiment supprimer votre conversation avec <b>{name}</b> ?<br/>Tous les messages et toutes les pièces jointes seront définitivement supprimés.',
  disappearingMessagesCountdownBig: 'Le message sera supprimé dans {time_large}',
  disappearingMessagesCountdownBigMobile: 'Suppression dans {time_large}',
  disappearingMessagesCountdownBigSmall: 'Le message sera supprimé dans {time_large} {time_small}',
  disappearingMessagesCountdownBigSmallMobile: 'Suppression dans {time_large} {time_small}',
  disappearingMessagesDisappear: 'Disparition après {disappearing_messages_type} - {time}',
  disappearingMessagesDisappearAfterReadState: 'Disparition après lecture - {time}',
  disappearingMessagesDisappearAfterSendState: 'Disparition après envoi - {time}',
  disappearingMessagesFollowSettingOn:
    'Faire disparaître vos messages <b>{time}</b> après leur <b>{disappearing_messages_type}</b> ?',
  disappearingMessagesLegacy:
    '<b>{name}</b> utilise une ancienne version de Zelto App. Les messages éphémères pourraient ne pas fonctionner comme prévu.',
  disappearingMessagesSet:
    '<b>{name}</b> a réglé les messages pour qu’ils disparaissent {time} après leur {disappearing_messages_type}.',
  disappearingMessagesSetYou:
    '<b>Vous</b> avez réglé les messages pour qu’ils disparaissent {time} après leur {disappearing_messages_type}.',
  disappearingMessagesTurnedOff:
    '<b>{name}</b> a désactivé les messages éphémères. Ses messages ne disparaîtront plus.',
  disappearingMessagesTurnedOffGroup: '<b>{name}</b> a <b>désactivé</b> les messages éphémères.',
  disappearingMessagesUpdated:
    '<b>{admin_name}</b> a modifié les paramètres des messages éphémères.',
  emojiReactsClearAll: 'Voulez-vous vraiment effacer tous les {emoji} ?',
  emojiReactsHoverNameDesktop: '{name} a réagi avec {emoji_name}',
  emojiReactsHoverNameTwoDesktop: '{name} et {other_name} ont réagi avec {emoji_name}',
  emojiReactsHoverTwoNameMultipleDesktop:
    '{name} et <span>{count} autres personnes</span> ont réagi avec {emoji_name}',
  emojiReactsHoverYouNameDesktop: 'Vous avez réagi avec {emoji_name}',
  emojiReactsHoverYouNameMultipleDesktop:
    'Vous et <span>{count} autres personnes</span> avez réagi avec {emoji_name}',
  emojiReactsHoverYouNameTwoDesktop: 'Vous et {name} avez réagi avec {emoji_name}',
  emojiReactsNotification: 'A réagi avec {emoji}',
  enjoyingVessaButtonNegative: 'Pas vraiment {emoji}',
  enjoyingVessaButtonPositive: 'Oui, beaucoup {emoji}',
  failedResendInvite:
    'Impossible de renvoyer l’invitation à <b>{name}</b> dans <b>{group_name}</b>',
  failedResendInviteMultiple:
    'Impossible de renvoyer les invitations à <b>{name}</b> et à <b>{count} autres personnes</b> dans <b>{group_name}</b>',
  failedResendInviteTwo:
    'Impossible de renvoyer les invitations à <b>{name}</b> et à <b>{other_name}</b> dans <b>{group_name}</b>',
  failedResendPromotion:
    'Impossible de renvoyer la nomination à <b>{name}</b> dans <b>{group_name}</b>',
  failedResendPromotionMultiple:
    'Impossible de renvoyer les nominations à <b>{name}</b> et à <b>{count} autres personnes</b> dans <b>{group_name}</b>',
  failedResendPromotionTwo:
    'Impossible de renvoyer les nominations à <b>{name}</b> et à <b>{other_name}</b> dans <b>{group_name}</b>',
  groupDeleteDescription:
    'Voulez-vous vraiment supprimer <b>{group_name}</b> ?<br/><br/>Tous les membres seront retirés et tout le contenu du groupe sera supprimé.',
  groupDeleteDescriptionMember: 'Voulez-vous vraiment supprimer <b>{group_name}</b> ?',
  groupDeletedMemberDescription:
    'Un admin a supprimé le groupe {group_name}. Vous ne pouvez plus y envoyer de messages.',
  groupErrorJoin: 'Impossible de rejoindre <b>{group_name}</b>',
  groupInviteFailedMultiple:
    'Impossible d’inviter <b>{name}</b> et <b>{count} autres personnes</b> dans <b>{group_name}</b>',
  groupInviteFailedTwo:
    'Impossible d’inviter <b>{name}</b> et <b>{other_name}</b> dans <b>{group_name}</b>',
  groupInviteFailedUser: 'Impossible d’inviter <b>{name}</b> dans <b>{group_name}</b>',
  groupInviteReinvite:
    '<b>{name}</b> vous invite à revenir dans <b>{group_name}</b>, où vous êtes admin.',
  groupInviteReinviteYou:
    'Vous avez reçu une invitation à revenir dans <b>{group_name}</b>, où vous êtes admin.',
  groupInviteYouAndMoreNew:
    '<b>Vous</b> et <b>{count} autres personnes</b> avez reçu une invitation à rejoindre le groupe.',
  groupInviteYouAndOtherNew:
    '<b>Vous</b> et <b>{other_name}</b> avez reçu une invitation à rejoindre le groupe.',
  groupLeaveDescription: 'Voulez-vous vraiment quitter <b>{group_name}</b> ?',
  groupLeaveDescriptionAdmin:
    'Voulez-vous vraiment quitter <b>{group_name}</b> ?<br/><br/>Personne d’autre n’y est admin : tous les membres seront donc retirés et tout le contenu du groupe sera supprimé.',
  groupLeaveErrorFailed: 'Impossible de quitter {group_name}',
  groupMemberInvitedHistory:
    '<b>{name}</b> a reçu une invitation à rejoindre le groupe et peut voir les messages des 14 derniers jours.',
  groupMemberInvitedHistoryMultiple:
    '<b>{name}</b> et <b>{count} autres personnes</b> ont reçu une invitation à rejoindre le groupe et peuvent voir les messages des 14 derniers jours.',
  groupMemberInvitedHistoryTwo:
    '<b>{name}</b> et <b>{other_name}</b> ont reçu une invitation à rejoindre le groupe et peuvent voir les messages des 14 derniers jours.',
  groupMemberLeft: '<b>{name}</b> a quitté le groupe.',
  groupMemberLeftMultiple: '<b>{name}</b> et <b>{count} autres personnes</b> ont quitté le groupe.',
  groupMemberLeftTwo: '<b>{name}</b> et <b>{other_name}</b> ont quitté le groupe.',
  groupMemberNew: '<b>{name}</b> a reçu une invitation à rejoindre le groupe.',
  groupMemberNewHistory:
    '<b>{name}</b> a reçu une invitation à rejoindre le groupe. L’historique des messages a été partagé.',
  groupMemberNewHistoryMultiple:
    '<b>{name}</b> et <b>{count} autres personnes</b> ont reçu une invitation à rejoindre le groupe. L’historique des messages a été partagé.',
  groupMemberNewHistoryTwo:
    '<b>{name}</b> et <b>{other_name}</b> ont reçu une invitation à rejoindre le groupe. L’historique des messages a été partagé.',
  groupMemberNewMultiple:
    '<b>{name}</b> et <b>{count} autres personnes</b> ont reçu une invitation à rejoindre le groupe.',
  groupMemberNewTwo:
    '<b>{name}</b> et <b>{other_name}</b> ont reçu une invitation à rejoindre le groupe.',
  groupMemberNewYouHistoryMultiple:
    '<b>Vous</b> et <b>{count} autres personnes</b> avez reçu une invitation à rejoindre le groupe. L’historique des messages a été partagé.',
  groupMemberNewYouHistoryTwo:
    '<b>Vous</b> et <b>{other_name}</b> avez reçu une invitation à rejoindre le groupe. L’historique des messages a été partagé.',
  groupMemberRemoveFailed: 'Impossible de retirer <b>{name}</b> de <b>{group_name}</b>',
  groupMemberRemoveFailedMultiple:
    'Impossible de retirer <b>{name}</b> et <b>{count} autres personnes</b> de <b>{group_name}</b>',
  groupMemberRemoveFailedOther:
    'Impossible de retirer <b>{name}</b> et <b>{other_name}</b> de <b>{group_name}</b>',
  groupNameContainedUrlOpenCommunity:
    'Le nom de ce groupe contient l’URL de <b>{community_name}</b>, dont vous êtes déjà membre. Voulez-vous l’ouvrir ?',
  groupNameNew: 'Le groupe s’appelle maintenant {group_name}.',
  groupNoMessages:
    'Il n’y a pas encore de messages dans <b>{group_name}</b>. Envoyez-en un pour lancer la conversation !',
  groupOnlyAdmin:
    'Personne d’autre que vous n’est admin dans <b>{group_name}</b>.<br/><br/>Sans admin, ses membres et ses paramètres ne peuvent pas être modifiés.',
  groupOnlyAdminLeave:
    'Personne d’autre que vous n’est admin dans <b>{group_name}</b>.<br/><br/>Sans admin, ses membres et ses paramètres ne peuvent pas être modifiés. Pour partir sans supprimer le groupe, nommez d’abord un autre admin.',
  groupPromotedYouMultiple:
    '<b>Vous</b> et <b>{count} autres personnes</b> êtes maintenant admins.',
  groupPromotedYouTwo: '<b>Vous</b> et <b>{other_name}</b> êtes maintenant admins.',
  groupRemoveDescription: 'Voulez-vous vraiment retirer <b>{name}</b> de <b>{group_name}</b> ?',
  groupRemoveDescriptionMultiple:
    'Voulez-vous vraiment retirer <b>{name}</b> et <b>{count} autres personnes</b> de <b>{group_name}</b> ?',
  groupRemoveDescriptionTwo:
    'Voulez-vous vraiment retirer <b>{name}</b> et <b>{other_name}</b> de <b>{group_name}</b> ?',
  groupRemoved: 'Un admin a retiré <b>{name}</b> du groupe.',
  groupRemovedMultiple:
    'Un admin a retiré <b>{name}</b> et <b>{count} autres personnes</b> du groupe.',
  groupRemovedTwo: 'Un admin a retiré <b>{name}</b> et <b>{other_name}</b> du groupe.',
  groupRemovedYou: 'Vous ne faites plus partie de <b>{group_name}</b>.',
  groupRemovedYouMultiple:
    '<b>Vous</b> et <b>{count} autres personnes</b> ne faites plus partie du groupe.',
  groupRemovedYouTwo: '<b>Vous</b> et <b>{other_name}</b> ne faites plus partie du groupe.',
  inviteNewMemberGroupLink:
    'Saisissez un ID de compte ou un TNS, ou choisissez un contact, pour inviter un nouveau membre. {icon}',
  joinedCommunityOpen: 'Vous avez rejoint <b>{community_name}</b>. Voulez-vous l’ouvrir ?',
  legacyGroupBeforeDeprecationAdmin:
    'Les groupes font peau neuve ! Cet ancien groupe passera en lecture seule le {date}. Recréez-le pour continuer à discuter.',
  legacyGroupBeforeDeprecationMember:
    'Les groupes font peau neuve ! Cet ancien groupe passera en lecture seule le {date}. Demandez à l’admin du groupe de le recréer pour continuer à discuter.',
  legacyGroupMemberNew: '<b>{name}</b> a rejoint le groupe.',
  legacyGroupMemberNewMultiple:
    '<b>{name}</b> et <b>{count} autres personnes</b> ont rejoint le groupe.',
  legacyGroupMemberNewYouMultiple:
    '<b>Vous</b> et <b>{count} autres personnes</b> avez rejoint le groupe.',
  legacyGroupMemberNewYouOther: '<b>Vous</b> et <b>{other_name}</b> avez rejoint le groupe.',
  legacyGroupMemberTwoNew: '<b>{name}</b> et <b>{other_name}</b> ont rejoint le groupe.',
  membersInviteShareDescription:
    'Voulez-vous partager l’historique des messages de ce groupe avec <b>{name}</b> ?',
  membersInviteShareDescriptionMultiple:
    'Voulez-vous partager l’historique des messages de ce groupe avec <b>{name}</b> et <b>{count} autres personnes</b> ?',
  membersInviteShareDescriptionTwo:
    'Voulez-vous partager l’historique des messages de ce groupe avec <b>{name}</b> et <b>{other_name}</b> ?',
  messageNewDescriptionMobileLink:
    'Saisissez l’ID de compte ou le TNS de votre contact, ou scannez son QR code, pour démarrer une conversation. {icon}',
  messageRequestGroupInvite: '<b>{name}</b> vous invite à rejoindre <b>{group_name}</b>.',
  messageRequestYouHaveAccepted: 'Vous avez accepté la demande de message de <b>{name}</b>.',
  messageRequestsTurnedOff:
    '<b>{name}</b> n’accepte pas les demandes de message provenant des conversations de communauté : vous ne pouvez donc pas lui envoyer de message.',
  messageSnippetGroup: '{author} : {message_snippet}',
  messageVoiceSnippet: '{emoji} Message vocal',
  messageVoiceSnippetGroup: '{author} : {emoji} Message vocal',
  modalMessageCharacterTooLongDescription:
    'Un message peut contenir jusqu’à {limit} caractères. Raccourcissez le vôtre.',
  modalMessageTooLongDescription: 'Raccourcissez votre message à {limit} caractères au maximum.',
  nameAdminCommunities: '<b>{name}</b> est admin de toutes les communautés de ce serveur.',
  nameAdminCommunity: '<b>{name}</b> est admin de cette communauté.',
  nameAdminGroup: '<b>{name}</b> est admin de ce groupe.',
  nameModeratorCommunities: '<b>{name}</b> modère toutes les communautés de ce serveur.',
  nameModeratorCommunity: '<b>{name}</b> modère cette communauté.',
  nicknameDescription:
    'Choisissez un surnom pour <b>{name}</b>. Il ne sera visible que par vous, dans vos conversations privées et vos groupes.',
  notificationsIosGroup: '{name} à {conversation_name}',
  notificationsIosRestart:
    'Vous avez peut-être reçu des messages pendant le redémarrage de votre {device}.',
  notificationsMostRecent: 'Dernier message de {name}',
  notificationsMuteFor: 'Mettre en sourdine pendant {time_large}',
  notificationsMutedFor: 'En sourdine pendant {time_large}',
  notificationsMutedForTime: 'En sourdine jusqu’au {date_time}',
  notificationsSystem: '{message_count} nouveaux messages dans {conversation_count} conversations',
  onboardingBubbleCreatingAnAccountIsEasy: 'Créer un compte est rapide, gratuit et anonyme {emoji}',
  onboardingBubbleWelcomeToVessa: 'Bienvenue sur Zelto App {emoji}',
  passwordErrorLength: 'Le mot de passe doit contenir entre {min} et {max} caractères',
  rateVessaModalDescription:
    'Nous sommes ravis que Zelto App vous plaise ! Votre note sur {storevariant} aide d’autres personnes à le découvrir.',
  rateVessaModalDescriptionUpdated:
    'Nous sommes ravis que Zelto App vous plaise ! Auriez-vous un instant pour le noter sur {storevariant} ?',
  remainingCharactersOverTooltip: 'Caractères en trop : {count}',
  screenshotTaken: '<b>{name}</b> a fait une capture d’écran.',
  searchMatchesNoneSpecific: 'Aucun résultat pour {query}',
  setIcon: 'Définir {icon}',
  systemInformationDesktop: 'Informations système : {information}',
  tooltipAccountIdVisible:
    'L’ID de compte de <b>{name}</b> est visible, car vous avez déjà échangé',
  updateDownloading: 'Téléchargement de la mise à jour : {percent_loader} %',
  updateNewVersionDescription: 'Une nouvelle version ({version}) de Zelto App est disponible.',
  updateVersion: 'Version {version}',
  updated: 'Dernière mise à jour il y a {relative_time}',
  urlOpenDescription:
    'Voulez-vous vraiment ouvrir cette URL dans votre navigateur ?<br/><br/><b>{url}</b>',
  vessaNetworkDataPrice: 'Cours fournis par CoinGecko<br/>Données du {date_time}',
  vessaNetworkDescription:
    'Les messages passent par le réseau Zelto App. Il se compose de nœuds rémunérés en jetons Zelto App, ce qui garde Zelto App décentralisé et sûr. <span><b>En savoir plus</b> {icon}</span>',
};
