import type { PluralTexts } from '../types';

export const plurals: PluralTexts = {
  addAdmin: { one: 'Ajouter un admin', many: 'Ajouter des admins', other: 'Ajouter des admins' },
  adminSelected: {
    one: '{count} admin sélectionné',
    many: '{count} d’admins sélectionnés',
    other: '{count} admins sélectionnés',
  },
  adminSendingPromotion: {
    one: 'Envoi de la nomination',
    many: 'Envoi des nominations',
    other: 'Envoi des nominations',
  },
  clearDataErrorDescription: {
    one: '{count} nœud de service n’a pas supprimé vos données. ID du nœud de service : {service_node_id}. Voulez-vous plutôt supprimer vos données de cet appareil uniquement ?',
    many: '{count} de nœuds de service n’ont pas supprimé vos données. ID des nœuds de service : {service_node_id}. Voulez-vous plutôt supprimer vos données de cet appareil uniquement ?',
    other:
      '{count} nœuds de service n’ont pas supprimé vos données. ID des nœuds de service : {service_node_id}. Voulez-vous plutôt supprimer vos données de cet appareil uniquement ?',
  },
  contactSelected: {
    one: '{count} contact sélectionné',
    many: '{count} de contacts sélectionnés',
    other: '{count} contacts sélectionnés',
  },
  deleteAttachments: {
    one: 'Supprimer la pièce jointe sélectionnée',
    many: 'Supprimer les pièces jointes sélectionnées',
    other: 'Supprimer les pièces jointes sélectionnées',
  },
  deleteAttachmentsDescription: {
    one: 'Voulez-vous vraiment supprimer la pièce jointe sélectionnée ? Le message qui la contient sera également supprimé.',
    many: 'Voulez-vous vraiment supprimer les pièces jointes sélectionnées ? Les messages qui les contiennent seront également supprimés.',
    other:
      'Voulez-vous vraiment supprimer les pièces jointes sélectionnées ? Les messages qui les contiennent seront également supprimés.',
  },
  deleteMessage: {
    one: 'Supprimer le message',
    many: 'Supprimer les messages',
    other: 'Supprimer les messages',
  },
  deleteMessageConfirm: {
    one: 'Voulez-vous vraiment supprimer ce message ?',
    many: 'Voulez-vous vraiment supprimer ces messages ?',
    other: 'Voulez-vous vraiment supprimer ces messages ?',
  },
  deleteMessageDeleted: {
    one: 'Message supprimé',
    many: 'Messages supprimés',
    other: 'Messages supprimés',
  },
  deleteMessageDescriptionDevice: {
    one: 'Voulez-vous vraiment supprimer ce message de cet appareil uniquement ?',
    many: 'Voulez-vous vraiment supprimer ces messages de cet appareil uniquement ?',
    other: 'Voulez-vous vraiment supprimer ces messages de cet appareil uniquement ?',
  },
  deleteMessageFailed: {
    one: 'Impossible de supprimer le message',
    many: 'Impossible de supprimer les messages',
    other: 'Impossible de supprimer les messages',
  },
  deleteMessageNoteToSelfWarning: {
    one: 'Ce message ne peut pas être supprimé de tous vos appareils',
    many: 'Certains des messages sélectionnés ne peuvent pas être supprimés de tous vos appareils',
    other: 'Certains des messages sélectionnés ne peuvent pas être supprimés de tous vos appareils',
  },
  deleteMessageWarning: {
    one: 'Ce message ne peut pas être supprimé pour tout le monde',
    many: 'Certains des messages sélectionnés ne peuvent pas être supprimés pour tout le monde',
    other: 'Certains des messages sélectionnés ne peuvent pas être supprimés pour tout le monde',
  },
  emojiReactsCountOthers: {
    one: 'Et {count} autre personne a réagi avec {emoji} à ce message.',
    many: 'Et {count} d’autres personnes ont réagi avec {emoji} à ce message.',
    other: 'Et {count} autres personnes ont réagi avec {emoji} à ce message.',
  },
  groupInviteSending: {
    one: 'Envoi de l’invitation',
    many: 'Envoi des invitations',
    other: 'Envoi des invitations',
  },
  groupRemoveMessages: {
    one: 'Retirer la personne et ses messages',
    many: 'Retirer les personnes et leurs messages',
    other: 'Retirer les personnes et leurs messages',
  },
  groupRemoveUserOnly: {
    one: 'Retirer la personne',
    many: 'Retirer les personnes',
    other: 'Retirer les personnes',
  },
  inviteContactsPlural: {
    one: 'Inviter un contact',
    many: 'Inviter des contacts',
    other: 'Inviter des contacts',
  },
  inviteFailed: {
    one: 'Échec de l’invitation',
    many: 'Échec des invitations',
    other: 'Échec des invitations',
  },
  inviteFailedDescription: {
    one: 'L’invitation n’a pas pu être envoyée. Voulez-vous réessayer ?',
    many: 'Les invitations n’ont pas pu être envoyées. Voulez-vous réessayer ?',
    other: 'Les invitations n’ont pas pu être envoyées. Voulez-vous réessayer ?',
  },
  inviteMembers: {
    one: 'Inviter un membre',
    many: 'Inviter des membres',
    other: 'Inviter des membres',
  },
  memberSelected: {
    one: '{count} membre sélectionné',
    many: '{count} de membres sélectionnés',
    other: '{count} membres sélectionnés',
  },
  members: { one: '{count} membre', many: '{count} de membres', other: '{count} membres' },
  membersActive: {
    one: '{count} membre actif',
    many: '{count} de membres actifs',
    other: '{count} membres actifs',
  },
  membersInviteSend: {
    one: 'Envoyer l’invitation',
    many: 'Envoyer les invitations',
    other: 'Envoyer les invitations',
  },
  messageNew: { one: 'Nouveau message', many: 'Nouveaux messages', other: 'Nouveaux messages' },
  messageNewYouveGot: {
    one: 'Vous avez un nouveau message.',
    many: 'Vous avez {count} de nouveaux messages.',
    other: 'Vous avez {count} nouveaux messages.',
  },
  messageNewYouveGotGroup: {
    one: 'Vous avez un nouveau message dans {group_name}.',
    many: 'Vous avez {count} de nouveaux messages dans {group_name}.',
    other: 'Vous avez {count} nouveaux messages dans {group_name}.',
  },
  modalMessageCharacterDisplayDescription: {
    one: 'Un message peut contenir jusqu’à {limit} caractères. Il vous reste {count} caractère.',
    many: 'Un message peut contenir jusqu’à {limit} caractères. Il vous reste {count} de caractères.',
    other: 'Un message peut contenir jusqu’à {limit} caractères. Il vous reste {count} caractères.',
  },
  openWorkMessages: {
    one: '{count} message non envoyé',
    many: '{count} messages non envoyés',
    other: '{count} messages non envoyés',
  },
  promoteMember: { one: 'Nommer un admin', many: 'Nommer des admins', other: 'Nommer des admins' },
  promotionFailed: {
    one: 'Échec de la nomination',
    many: 'Échec des nominations',
    other: 'Échec des nominations',
  },
  promotionFailedDescription: {
    one: 'La nomination n’a pas pu être envoyée. Voulez-vous réessayer ?',
    many: 'Les nominations n’ont pas pu être envoyées. Voulez-vous réessayer ?',
    other: 'Les nominations n’ont pas pu être envoyées. Voulez-vous réessayer ?',
  },
  remainingCharactersTooltip: {
    one: '{count} caractère restant',
    many: '{count} de caractères restants',
    other: '{count} caractères restants',
  },
  removeMember: {
    one: 'Retirer le membre',
    many: 'Retirer les membres',
    other: 'Retirer les membres',
  },
  removeMemberLowercase: {
    one: 'Retirer le membre',
    many: 'Retirer les membres',
    other: 'Retirer les membres',
  },
  removeMemberMessages: {
    one: 'Retirer le membre et ses messages',
    many: 'Retirer les membres et leurs messages',
    other: 'Retirer les membres et leurs messages',
  },
  removingMember: {
    one: 'Retrait du membre',
    many: 'Retrait des membres',
    other: 'Retrait des membres',
  },
  resendInvite: {
    one: 'Renvoyer l’invitation',
    many: 'Renvoyer les invitations',
    other: 'Renvoyer les invitations',
  },
  resendPromotion: {
    one: 'Renvoyer la nomination',
    many: 'Renvoyer les nominations',
    other: 'Renvoyer les nominations',
  },
  resendingInvite: {
    one: 'Renvoi de l’invitation',
    many: 'Renvoi des invitations',
    other: 'Renvoi des invitations',
  },
  resendingPromotion: {
    one: 'Renvoi de la nomination',
    many: 'Renvoi des nominations',
    other: 'Renvoi des nominations',
  },
  searchMatches: {
    one: '{found_count} sur {count} résultat',
    many: '{found_count} sur {count} de résultats',
    other: '{found_count} sur {count} résultats',
  },
  sendingPromotion: {
    one: 'Envoi de la nomination',
    many: 'Envoi des nominations',
    other: 'Envoi des nominations',
  },
};
