/*
 * Holds the Hausa texts whose wording depends on a number, with a `one` and an `other` form for
 * each token. Hausa has just these two plural categories: 1 takes `one`, while 0, 2 or 15 take
 * `other`. The table is loaded together with the rest of the Hausa texts, and `loadTranslation`
 * then puts it into `translationsPlurals` under `ha`. The type lets a token or a form be absent,
 * so it is the translation test that insists on both forms and on the same placeholders as in
 * English.
 */
import type { PluralTexts } from '../types';

/**
 * Both forms are needed even where Hausa words them alike, as in `searchMatches`, because the test
 * compares the form names with the plural categories of the language. A form may leave out a
 * placeholder if the other one has it: `messageNewYouveGot` speaks of one new message without
 * `{count}`, but with 5 the `other` form gives the number. Where a text has two numbers, the form
 * follows `{count}`: in `modalMessageCharacterDisplayDescription` the words around `{limit}` stay
 * the same, and only the part about the characters left changes. Names in braces are not
 * translated.
 */
export const plurals: PluralTexts = {
  addAdmin: { one: 'Ƙara admin', other: 'Ƙara admins' },
  adminSelected: { one: 'An zaɓi admin {count}', other: 'An zaɓi admins {count}' },
  adminSendingPromotion: { one: 'Ana aika naɗin admin', other: 'Ana aika naɗin admins' },
  clearDataErrorDescription: {
    one: 'Node na sabis {count} bai goge bayananku ba. ID na node: {service_node_id}. Kuna son goge bayananku daga wannan na’urar kawai?',
    other:
      'Nodes na sabis {count} ba su goge bayananku ba. ID na nodes: {service_node_id}. Kuna son goge bayananku daga wannan na’urar kawai?',
  },
  contactSelected: { one: 'An zaɓi mutum {count}', other: 'An zaɓi mutane {count}' },
  deleteAttachments: { one: 'Goge fayil ɗin da aka zaɓa', other: 'Goge fayilolin da aka zaɓa' },
  deleteAttachmentsDescription: {
    one: 'Kun tabbata kuna son goge fayil ɗin da aka zaɓa? Za a goge saƙon da yake ciki ma.',
    other: 'Kun tabbata kuna son goge fayilolin da aka zaɓa? Za a goge saƙonnin da suke ciki ma.',
  },
  deleteMessage: { one: 'Goge saƙo', other: 'Goge saƙonni' },
  deleteMessageConfirm: {
    one: 'Kun tabbata kuna son goge wannan saƙon?',
    other: 'Kun tabbata kuna son goge waɗannan saƙonnin?',
  },
  deleteMessageDeleted: { one: 'An goge saƙo', other: 'An goge saƙonni' },
  deleteMessageDescriptionDevice: {
    one: 'Kun tabbata kuna son goge wannan saƙon daga wannan na’urar kawai?',
    other: 'Kun tabbata kuna son goge waɗannan saƙonnin daga wannan na’urar kawai?',
  },
  deleteMessageFailed: { one: 'An kasa goge saƙo', other: 'An kasa goge saƙonni' },
  deleteMessageNoteToSelfWarning: {
    one: 'Ba za a iya goge wannan saƙon daga duk na’urorinku ba',
    other: 'Ba za a iya goge wasu daga cikin saƙonnin da kuka zaɓa daga duk na’urorinku ba',
  },
  deleteMessageWarning: {
    one: 'Ba za a iya goge wannan saƙon wa kowa da kowa ba',
    other: 'Ba za a iya goge wasu daga cikin saƙonnin da kuka zaɓa wa kowa da kowa ba',
  },
  emojiReactsCountOthers: {
    one: 'Akwai kuma mutum {count} da ya mayar da martani {emoji} ga wannan saƙon.',
    other: 'Akwai kuma mutane {count} da suka mayar da martani {emoji} ga wannan saƙon.',
  },
  groupInviteSending: { one: 'Ana aika gayyata', other: 'Ana aika gayyata' },
  groupRemoveMessages: { one: 'Cire mutum da saƙonninsa', other: 'Cire mutane da saƙonninsu' },
  groupRemoveUserOnly: { one: 'Cire mutum', other: 'Cire mutane' },
  inviteContactsPlural: { one: 'Gayyaci abokin hulɗa', other: 'Gayyaci abokan hulɗa' },
  inviteFailed: {
    one: 'Gayyata ba ta yi nasara ba',
    other: 'Gayyace-gayyacen ba su yi nasara ba',
  },
  inviteFailedDescription: {
    one: 'An kasa aika gayyatar. Kuna son sake gwadawa?',
    other: 'An kasa aika gayyatar. Kuna son sake gwadawa?',
  },
  inviteMembers: { one: 'Gayyaci mamba', other: 'Gayyaci mambobi' },
  memberSelected: { one: 'An zaɓi mamba {count}', other: 'An zaɓi mambobi {count}' },
  members: { one: 'Mamba {count}', other: 'Mambobi {count}' },
  membersActive: { one: 'Mamba {count} mai aiki', other: 'Mambobi {count} masu aiki' },
  membersInviteSend: { one: 'Aika gayyata', other: 'Aika gayyata' },
  messageNew: { one: 'Sabon saƙo', other: 'Sabbin saƙonni' },
  messageNewYouveGot: { one: 'Kuna da sabon saƙo.', other: 'Kuna da sabbin saƙonni {count}.' },
  messageNewYouveGotGroup: {
    one: 'Kuna da sabon saƙo a {group_name}.',
    other: 'Kuna da sabbin saƙonni {count} a {group_name}.',
  },
  modalMessageCharacterDisplayDescription: {
    one: 'Saƙo ba ya wuce haruffa {limit}. Harafi {count} ya rage muku.',
    other: 'Saƙo ba ya wuce haruffa {limit}. Haruffa {count} suka rage muku.',
  },
  openWorkMessages: {
    one: 'saƙo {count} da ba a aika ba',
    other: 'saƙonni {count} da ba a aika ba',
  },
  promoteMember: { one: 'Naɗa mamba', other: 'Naɗa mambobi' },
  promotionFailed: { one: 'Naɗin bai yi nasara ba', other: 'Naɗe-naɗen ba su yi nasara ba' },
  promotionFailedDescription: {
    one: 'An kasa aika naɗin. Kuna son sake gwadawa?',
    other: 'An kasa aika naɗe-naɗen. Kuna son sake gwadawa?',
  },
  remainingCharactersTooltip: { one: 'Harafi {count} ya rage', other: 'Haruffa {count} suka rage' },
  removeMember: { one: 'Cire mamba', other: 'Cire mambobi' },
  removeMemberLowercase: { one: 'Cire mamba', other: 'Cire mambobi' },
  removeMemberMessages: { one: 'Cire mamba da saƙonninsa', other: 'Cire mambobi da saƙonninsu' },
  removingMember: { one: 'Ana cire mamba', other: 'Ana cire mambobi' },
  resendInvite: { one: 'Sake aika gayyata', other: 'Sake aika gayyata' },
  resendPromotion: { one: 'Sake aika naɗi', other: 'Sake aika naɗi' },
  resendingInvite: { one: 'Ana sake aika gayyata', other: 'Ana sake aika gayyata' },
  resendingPromotion: { one: 'Ana sake aika naɗi', other: 'Ana sake aika naɗi' },
  searchMatches: {
    one: '{found_count} cikin sakamako {count}',
    other: '{found_count} cikin sakamako {count}',
  },
  sendingPromotion: { one: 'Ana aika naɗi', other: 'Ana aika naɗi' },
};
