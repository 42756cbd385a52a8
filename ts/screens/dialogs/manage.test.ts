/** Tests the dialogs that manage chats, groups and communities, in a real window on the local network. */
import path from 'node:path';
import type { Locator } from 'playwright-core';
import { afterEach, beforeAll, expect, test } from 'vitest';
import { sharePeople } from '../../../tests/shared_inbox';
import type {} from './testing/manage_page';

/**
 * The tests share this one inbox, so friends, groups and open dialogs left by one test are still
 * there in the next. That is why many tests end by pressing Escape or waiting until a dialog is
 * gone.
 */
const people = sharePeople(['Amaka'], {
  module: path.join(import.meta.dirname, 'testing/manage_page.ts'),
});
const [inbox] = people.inboxes;
/**
 * The heart is followed by a variation selector. Stored reactions are looked up by this exact
 * string, and the path of the fault below contains it too, so both code points are needed.
 */
const HEART = '\u2764\ufe0f';
/**
 * These ids exist only after beforeAll has run, so they can be used inside tests but not while the
 * tests are being declared.
 */
let bisi: string;
let chidi: string;

beforeAll(async () => {
  bisi = await inbox.addFriend('Bisi');
  chidi = await inbox.addFriend('Chidi');
});
// Some faults are added without a limit on how often they strike. If a test fails before it
// removes its own, this keeps the fault out of the next test.
afterEach(() => people.network.faults.clear());

/**
 * Goes through the chat as a user would, so the chat of that name is also the open one behind its
 * settings.
 */
const openSettings = async (name: string) => {
  await inbox.openChat(name);
  await inbox.page.getByRole('button', { name: 'Chat info' }).click();
};

test('closes the dialogs of a group when we are removed from it or leave it on another device; then shortcuts work again', async () => {
  const { page } = inbox;
  // The callback runs in the page and cannot see variables of the test, so ids have to be passed
  // as arguments. The same holds for the other evaluate calls.
  const conversationId = await page.evaluate(
    id => window.manage.createGroup('Book club', [id]),
    bisi,
  );
  await openSettings('Book club');
  const dialogs = [
    'updateConversationDetailsModal',
    'groupMembersModal',
    'inviteContactModal',
    'editProfilePictureModal',
  ] as const;
  // The dialogs are opened on top of each other without closing any. Waiting for each one matters:
  // a dialog that never appeared would later count as detached and prove nothing.
  for (const name of dialogs) {
    await inbox.openDialog({ name, options: { conversationId } });
    await inbox.findDialog(name).waitFor();
  }
  // This question belongs to the group through its conversationId. It is kept out of the list
  // above because it outlives the first of the two endings.
  await inbox.openDialog({
    name: 'confirmModal',
    options: { okText: { token: 'clear' }, conversationId },
  });
  await inbox.findDialog('confirmModal').waitFor();
  // Ends our membership in one of two ways: with 'keepAsKicked' the question above stays open,
  // with 'doNotKeep' it has to close too.
  const end = (way: 'doNotKeep' | 'keepAsKicked') =>
    page.evaluate(
      ([id, how]) => window.manage.leaveGroup(id as `03${string}`, how as typeof way),
      [conversationId, way],
    );
  await end('keepAsKicked');
  for (const name of dialogs) await inbox.findDialog(name).waitFor({ state: 'detached' });
  // Checked after the other four have gone, so the question has really survived the removal and
  // was not just slow to close.
  await inbox.findDialog('confirmModal').waitFor();
  await end('doNotKeep');
  // Waiting for the first match to detach means that no dialog is left at all, the settings
  // included.
  await page.getByRole('dialog').first().waitFor({ state: 'detached' });
  // A dialog that was gone from view but still counted as open could hold back shortcuts. The
  // search result shows that the shortcut worked and that the typed text reached the search field.
  await page.keyboard.press('Control+f');
  await page.keyboard.type('nobody');
  await page.getByText('No results found for nobody').waitFor();
  // Leaves the search, so that the next test finds the usual list of chats.
  await page.keyboard.press('Escape');
});

test('removes a group from the list if another admin deletes it while we are asked whether to delete it', async () => {
  const { page } = inbox;
  const id = await page.evaluate(id => window.manage.createGroup('Choir', [id]), bisi);
  await openSettings('Choir');
  await page.getByRole('button', { name: 'Delete Group' }).click();
  const question = inbox.findDialog('confirmModal');
  await question.waitFor();
  // The group ends while the question is still on screen, which is the moment this test is about.
  await page.evaluate(id => window.manage.endGroup(id as `03${string}`), id);
  // The count on the next line does not wait, so the settings must have reacted to the deletion
  // first. Otherwise it could look at the old menu and pass too early.
  await page.getByTestId('manage-members-menu-option').waitFor({ state: 'detached' });
  expect(await page.getByTestId('group-members-menu-option').count()).toBe(0);
  // The question is still answerable although the group has already ended, and the answer has to
  // clear the leftover chat from the list.
  await question.getByRole('button', { name: 'Delete Group' }).click();
  await inbox.findChat('Choir').waitFor({ state: 'detached' });
});

test('when a chat is deleted on another device, closes its settings and its confirmation dialog', async () => {
  const conversationId = await inbox.addFriend('Emeka');
  await openSettings('Emeka');
  // The const assertion keeps the token a literal type. As a plain string it would not fit the
  // options of the dialog.
  const options = { okText: { token: 'clear' }, conversationId } as const;
  await inbox.openDialog({ name: 'confirmModal', options });
  await inbox.findDialog('confirmModal').waitFor();
  await inbox.page.evaluate(id => window.manage.forget(id), conversationId);
  // Covers both dialogs at once: neither the settings nor the question may remain.
  await inbox.page.getByRole('dialog').first().waitFor({ state: 'detached' });
});

test('closes the question whether to delete a message request when another device accepts the request', async () => {
  const { page } = inbox;
  const id = await inbox.addFriend('Ngozi');
  // A friend starts out accepted. Taking that back turns the chat into a message request, which
  // has the delete button used below.
  await page.evaluate(id => window.manage.setAccepted(id, false), id);
  await page.evaluate(id => window.inbox.openFromNotification(id), id);
  await page.getByTestId('delete-message-request').click();
  await inbox.findDialog('confirmModal').waitFor();
  await page.evaluate(id => window.manage.setAccepted(id, true), id);
  await inbox.findDialog('confirmModal').waitFor({ state: 'detached' });
  // The chat must still be in the list: the question closed because it no longer applied, not
  // because the request was deleted.
  await inbox.findChat('Ngozi').waitFor();
});

test('Enter twice on a contact does not create the new group, and does not invite them if the user has blocked them in the meantime', async () => {
  const { page } = inbox;
  const id = await inbox.addFriend('Halima');
  await page.keyboard.press('Control+Shift+g');
  await page.getByPlaceholder('Enter a group name').fill('Walkers');
  const contact = page.getByText('Halima');
  await page.getByRole('button', { name: 'Halima', pressed: false }).focus();
  // Both presses are started together, so the second follows without waiting for the dialog to
  // react to the first.
  await Promise.all([page.keyboard.press('Enter'), page.keyboard.press('Enter')]);
  // Still pressed after two Enters: the second one neither took the selection back nor submitted
  // the form.
  await page.getByRole('button', { name: 'Halima', pressed: true }).waitFor();
  await page.evaluate(id => window.manage.setBlocked(id, true), id);
  // The blocked contact has to leave the list before the button is clicked, or the click might
  // still count the old selection.
  await contact.waitFor({ state: 'detached' });
  await page.getByTestId('create-group-button').click();
  // Halima was the one person selected. The complaint about missing members shows that her
  // selection went away together with her entry.
  await page.getByText('Please pick at least one other group member.').waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
});

test('switching between "Disappear After Send" and "Disappear After Read" keeps the chosen time, and opening another chat closes the settings', async () => {
  const { page } = inbox;
  await openSettings('Bisi');
  const row = page.getByRole('button', { name: 'Disappearing Messages' });
  // Opens the page, clicks the choices in the given order and saves. A choice that is left out
  // keeps its present value, which is what the calls below rely on.
  const set = async (...choices: string[]) => {
    await row.click();
    for (const choice of choices) await page.getByTestId(choice).first().click();
    await page.getByTestId('disappear-set-button').click();
  };
  // The time is picked under one mode and the mode is switched afterwards. The label must then
  // read 1w, so the seven days were carried over.
  await set('disappear-after-read-option', 'time-option-7-days', 'disappear-after-send-option');
  await page.getByText('Disappear After Send - 1w').waitFor();
  // Changes the mode alone, so the week has to come from the setting saved before.
  await set('disappear-after-read-option');
  await page.getByText('Disappear After Read - 1w').waitFor();
  const changes = page.locator('#messages-container').getByText('set messages to disappear');
  // The message about the latest change must have arrived before the messages are counted. If it
  // came later, the comparison below would fail for the wrong reason.
  await changes.filter({ hasText: 'been read' }).waitFor();
  const count = await changes.count();
  // Saves what is already set. This must not add another message to the chat.
  await set('disappear-after-read-option');

  await row.click();
  expect(await changes.count()).toBe(count);
  // The timer is turned off from outside while the page is open, and the selected option has to
  // follow without the page being opened again.
  await page.evaluate(id => window.manage.turnOffTimer(id), bisi);
  await page.getByRole('radio', { name: 'Off', checked: true }).waitFor();
  await page.evaluate(id => window.inbox.openFromNotification(id), chidi);
  await inbox.findDialog('conversationSettingsModal').waitFor({ state: 'detached' });
});

test('does not invite a selected contact whom another device has added to the group or blocked in the meantime', async () => {
  const { page } = inbox;
  const femi = await inbox.addFriend('Femi');
  await inbox.addFriend('Ade');
  const conversationId = await page.evaluate(id => window.manage.createGroup('Band', [id]), bisi);
  await inbox.openChat('Band');
  const options = { conversationId };
  const invite = await inbox.openDialog({ name: 'inviteContactModal', options });
  // Both contacts are selected first and become unsuitable afterwards, Femi by being blocked and
  // Chidi by joining the group.
  await invite.getByRole('button', { name: 'Chidi' }).click();
  await invite.getByRole('button', { name: 'Femi' }).click();
  await page.evaluate(id => window.manage.setBlocked(id, true), femi);
  await invite.getByRole('button', { name: 'Femi' }).waitFor({ state: 'detached' });
  await page.evaluate(
    ([groupPk, id]) => window.manage.addToGroup(groupPk as `03${string}`, id as `05${string}`),
    [conversationId, chidi],
  );
  await invite.getByRole('button', { name: 'Chidi' }).waitFor({ state: 'detached' });
  // Nobody is selected any more, so confirming should just close the dialog.
  await invite.getByTestId('vessa-confirm-ok-button').click();
  await invite.waitFor({ state: 'detached' });
  // If an invitation had been sent, the dialog with the members would be open.
  expect(await inbox.findDialog('groupMembersModal').count()).toBe(0);
});

test('does not remove a selected member whom another admin has promoted in the meantime', async () => {
  const { page } = inbox;
  // An earlier test used the same group name. That does no harm, because the dialog is opened by
  // id and not by name.
  const conversationId = await page.evaluate(id => window.manage.createGroup('Choir', [id]), bisi);
  const options = { conversationId };
  const members = await inbox.openDialog({ name: 'groupMembersModal', options });
  await members.getByRole('button', { name: 'Bisi' }).click();
  const remove = members.getByTestId('vessa-confirm-ok-button');
  // The state is read from aria-disabled and polled, since it changes only after the dialog has
  // rendered the selection.
  await expect.poll(() => remove.getAttribute('aria-disabled')).toBe('false');
  await page.evaluate(
    ([groupPk, id]) => window.manage.promote(groupPk as `03${string}`, id as `05${string}`),
    [conversationId, bisi],
  );
  // Bisi was the whole selection. Once promoted, Bisi no longer counts as removable, and the
  // button is disabled again.
  await expect.poll(() => remove.getAttribute('aria-disabled')).toBe('true');
  await page.keyboard.press('Escape');
});

test('finds members of a group by name, and updates the list of blocked contacts while it is open', async () => {
  const { page } = inbox;
  // Dayo's chat is deleted after the group is made, so Dayo remains a member without a chat of
  // their own. The search must find such members by name as well.
  const conversationId = await page.evaluate(async bisi => {
    const dayo = await window.inbox.addFriend('Dayo');
    const group = await window.manage.createGroup('Choir', [bisi, dayo]);
    await window.manage.forget(dayo);
    return group;
  }, bisi);
  const members = await inbox.openDialog({
    name: 'groupMembersModal',
    options: { conversationId },
  });
  // The text is in lower case and incomplete, so 'day' has to match 'Dayo' regardless of case.
  await members.getByTestId('search-contacts').fill('day');
  // Bisi's entry was in the unfiltered list, so its disappearance shows that the filter has been
  // applied.
  await members.getByRole('button', { name: 'Bisi' }).waitFor({ state: 'detached' });
  await members.getByRole('button', { name: 'Dayo' }).waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await members.waitFor({ state: 'detached' });

  await inbox.openDialog({
    name: 'userSettingsModal',
    options: { userSettingsPage: 'blocked-contacts' },
  });
  // A locator is looked up anew on each use, so it can be made before Chidi is blocked and the
  // entry exists.
  const blocked = inbox.findDialog('userSettingsModal').getByRole('button', { name: 'Chidi' });
  await page.evaluate(id => window.manage.setBlocked(id, true), chidi);
  await blocked.waitFor();
  // Checks the opposite direction, and also restores Chidi as a contact for the tests that follow.
  await page.evaluate(id => window.manage.setBlocked(id, false), chidi);
  await blocked.waitFor({ state: 'detached' });
  // Returns from the settings to the chats, where the next test starts.
  await inbox.openSection('Chat');
});

test('Enter on a focused button presses that button only, but on a selected contact it sends the invitation, unless it is the second half of a double press', async () => {
  const { page } = inbox;
  const { id } = await joinLounge();
  const invite = await inbox.openDialog({
    name: 'inviteContactModal',
    options: { conversationId: id },
  });
  await invite.getByRole('button', { name: 'Bisi' }).focus();
  // The first Enter selects Bisi, and the second comes so quickly that it belongs to the same
  // double press. It must neither undo the selection nor send the invitation.
  await Promise.all([page.keyboard.press('Enter'), page.keyboard.press('Enter')]);
  await invite.getByRole('button', { name: 'Bisi', pressed: true }).waitFor();
  await invite.getByTestId('search-contacts').fill('Chidi');
  // Bisi is still selected while the focus is in the search field. Enter here must not send the
  // invitation either.
  await invite.getByTestId('search-contacts').press('Enter');
  // Enter on Cancel has to cancel and do nothing else, although a contact is selected.
  await invite.getByRole('button', { name: 'Cancel' }).press('Enter');
  await invite.waitFor({ state: 'detached' });

  const card = inbox.findDialog('userProfileModal');
  const openCard = async () => {
    const options = { conversationId: bisi, realVessaId: null };
    await inbox.openDialog({ name: 'userProfileModal', options });
    await card.waitFor();
  };
  // Chidi's chat is open while the card shows Bisi, so the header tells whether Enter has switched
  // the chat.
  await inbox.openChat('Chidi');
  await openCard();
  await card.getByRole('button', { name: 'copy' }).press('Enter');
  await page.getByText('Copied').first().waitFor();
  await page.keyboard.press('Escape');
  await card.waitFor({ state: 'detached' });
  // Copying left Chidi's chat open, so Enter on the copy button did not also trigger the main
  // action of the card.
  await page.getByRole('button', { name: 'Contact info' }).getByText('Chidi').waitFor();
  await openCard();
  // Here the focus is on the card itself and not on a button, so Enter opens the chat with Bisi.
  await card.press('Enter');
  await page.getByRole('button', { name: 'Contact info' }).getByText('Bisi').waitFor();
  // If one of the Enter presses had also sent the invitation, Bisi's chat would show it by now.
  expect(await page.getByText('Community Invitation').count()).toBe(0);

  await inbox.openDialog({ name: 'inviteContactModal', options: { conversationId: id } });
  // After the double click Bisi is selected and has the focus. The Enter that follows is a press
  // of its own, so this time the invitation is sent. It shows up in Bisi's chat, which is still
  // open.
  await invite.getByRole('button', { name: 'Bisi' }).dblclick();
  await page.keyboard.press('Enter');
  await page.getByText('Community Invitation').first().waitFor();
  await page.keyboard.press('Escape');
});

test('a reaction disappears when a moderator clears it, but stays if the community refuses that', async () => {
  const { page } = inbox;
  const { us } = await joinLounge();
  const { rooms } = people.network.communities;
  // The rights are changed on the server. The app learns of them through the poll that follows,
  // and must know them before it can offer to clear reactions.
  rooms.setRights('lounge', us, {
    admin: true,
    moderator: true,
    visible: true,
  });
  await page.evaluate(() => window.manage.pollCommunities());
  await inbox.openChat('Lounge');
  await page.keyboard.type('Welcome');
  await page.keyboard.press('Enter');
  const message = inbox.findMessage('Welcome');
  // The message must have been accepted by the server before anybody can react to it there.
  await message.getByRole('img', { name: 'sent' }).waitFor();
  const chip = message.getByRole('button', { name: 'Red Heart' });
  // The message is the first one in the room, so its id is 1.
  const isStored = () => HEART in rooms.reactions.of(1, us);
  // Waits for the chip and for the server. The chip by itself would not prove that the reaction is
  // stored, and clearing it would then test nothing.
  const react = async () => {
    await inbox.openMenu(message);
    await page.getByRole('button', { name: 'Red Heart' }).click();
    await chip.waitFor();
    await expect.poll(isStored).toBe(true);
  };
  await react();
  const askToClear = async () => {
    await inbox.openMenu(message);
    await page.getByRole('menuitem', { name: 'View Reactions' }).click();
    await page.getByRole('button', { name: 'Clear All' }).click();
  };
  await askToClear();
  const clear = inbox
    .findDialog('reactClearAllModal')
    .getByRole('button', { name: 'Clear', exact: true });
  let wasRefused = false;
  // Called when the fault is about to strike, so the flag tells that the request has reached the
  // server. Without it, the chip could be checked before anything was refused.
  const when = () => {
    wasRefused = true;
    return true;
  };
  const on = `DELETE /room/lounge/reactions/1/${HEART}`;
  // Strikes once, so the second click on the same button gets through.
  people.network.faults.add({ on, status: 403, times: 1, when });
  await clear.click();
  await expect.poll(() => wasRefused).toBe(true);
  // After the refusal the reaction is still shown and the question is still open, which lets the
  // next line try again.
  await chip.waitFor();
  await clear.click();
  await chip.waitFor({ state: 'detached' });
  await page.getByRole('dialog').first().waitFor({ state: 'detached' });

  // The question closes if the last of these reactions is taken back.
  await react();
  await askToClear();
  await clear.waitFor();
  // Removes the reaction on the server behind the app's back. The poll brings the news, and the
  // question has nothing left to ask about.
  rooms.reactions.remove('lounge', 1, HEART, us);
  await page.evaluate(() => window.manage.pollCommunities());
  await page.getByRole('dialog').first().waitFor({ state: 'detached' });
});

test('if a community refuses a change, does not report success, and focuses the field again', async () => {
  const { page } = inbox;
  const { id: conversationId, us } = await joinLounge();
  // Sets the rights again, so this test does not depend on the one before it.
  people.network.communities.rooms.setRights('lounge', us, {
    admin: true,
    moderator: true,
    visible: true,
  });
  await openSettings('Lounge');
  await page.getByTestId('edit-community-details').click();
  const name = page.getByLabel('Enter a community name');
  await name.fill('Salon');
  // While the dialog is open, another admin changes the description. Their application allows longer ones.
  const longText = 'Tea at four. '.repeat(20).trim();
  people.network.communities.rooms.change('lounge', { description: longText });
  const description = page.getByLabel('Enter a community description');
  // The description has not been edited here, so its field takes over the new text, 20 times 13
  // characters less the trimmed space, which makes 259, and must show it uncut.
  await expect.poll(() => description.inputValue()).toBe(longText);
  let wasRefused = false;
  const refuse = () => {
    wasRefused = true;
    return true;
  };
  people.network.faults.add({ on: 'PUT /room/lounge', status: 403, times: 1, when: refuse });
  const save = inbox
    .findDialog('updateConversationDetailsModal')
    .getByRole('button', { name: 'Save' });
  await save.click();
  await expect.poll(() => wasRefused).toBe(true);
  // The button is disabled during the request. Once it is enabled again, the refusal has been
  // dealt with and the typed name can be checked.
  await expect.poll(() => save.getAttribute('aria-disabled')).toBe('false');
  expect(await name.inputValue()).toBe('Salon');
  // The refusal applied once. Saving again must work without retyping, and the long description
  // must not stand in the way.
  await save.click();
  await inbox.findChat('Salon').waitFor();

  // The user edits the name and changes it back. Meanwhile, another admin changes it.
  await inbox.openDialog({ name: 'updateConversationDetailsModal', options: { conversationId } });
  // The field ends up with the value it started from, so it must count as unedited and not
  // overwrite the name that the other admin chooses.
  for (const text of ['Salons', 'Salon']) await name.fill(text);
  people.network.communities.rooms.change('lounge', { name: 'Parlour' });
  await page.evaluate(() => window.manage.pollCommunities());
  await description.fill('Cake at five');
  await save.click();
  await inbox.findChat('Parlour').waitFor();
  const room = people.network.communities.rooms.list().find(({ token }) => token === 'lounge');
  // The room has the other admin's name and our description, so saving sent just the field that
  // was really changed.
  expect(room).toMatchObject({ name: 'Parlour', description: 'Cake at five' });

  // Two characters and 32 times two more give an id of 66 characters.
  const pubkey = `15${'0e'.repeat(32)}`;
  await inbox.openDialog({
    name: 'banOrUnbanUserModal',
    options: { conversationId, banType: 'ban', pubkey },
  });
  // The ban succeeds, but deleting the messages fails.
  people.network.faults.add({ on: `DELETE /room/lounge/all/${pubkey}`, status: 403, times: 1 });
  const ban = page.getByRole('button', { name: 'Ban and Delete All' });
  await ban.click();
  // Failure is reported although the ban itself went through, because the second step was refused.
  // The dialog stays open, so the next click can repeat both steps.
  await page.getByText('Ban failed').waitFor();
  await ban.click();
  await inbox.findDialog('banOrUnbanUserModal').waitFor({ state: 'detached' });

  const byId = await inbox.openDialog({
    name: 'banOrUnbanUserModal',
    options: { conversationId, banType: 'ban' },
  });
  // The flag is still true from the refused save above. Without the reset, the poll below would
  // pass before the request is made.
  wasRefused = false;
  people.network.faults.add({
    on: `POST /user/${pubkey}/ban`,
    status: 403,
    times: 1,
    when: refuse,
  });
  // Matches whichever input has the focus at the time of use. It finds the field now, and waiting
  // for it after the refusal checks that the focus has come back.
  const focusedField = byId.locator('input:focus');
  await focusedField.fill(pubkey);
  await byId.getByRole('button', { name: 'Ban User' }).click();
  await expect.poll(() => wasRefused).toBe(true);
  await focusedField.waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await inbox.findDialog('conversationSettingsModal').waitFor({ state: 'detached' });
});

/** Chooses a new picture of ours in its dialog, without saving it yet. */
async function choosePicture(): Promise<Locator> {
  const conversationId = await inbox.page.evaluate(() => window.inbox.ourId());
  const dialog = await inbox.openDialog({
    name: 'editProfilePictureModal',
    options: { conversationId },
  });
  await dialog.getByTestId('image-upload-section').click();
  // Clear appears once a picture has been chosen, so callers get a dialog that is ready to save.
  await dialog.getByRole('button', { name: 'Clear' }).waitFor();
  return dialog;
}

test('goes on uploading our picture when its dialog is closed and another section is opened', async () => {
  const { page } = inbox;
  const dialog = await choosePicture();
  // Holds the upload back until the returned function is called. It has to be set up before Save
  // is clicked, or the upload could finish too soon.
  const finishUpload = people.network.faults.hold({ on: 'POST /file' });
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.getByText('Updating').waitFor();
  await page.keyboard.press('Escape');
  await inbox.openSection('Chat');
  await inbox.openChat('Bisi');
  await page.getByRole('button', { name: 'Contact info' }).waitFor();
  finishUpload();
  // The picture appearing on our own button shows that the upload was completed without its
  // dialog.
  await page.getByRole('button', { name: 'Your profile' }).locator('img').waitFor();
  // Finishing the upload must not lead away from Bisi's chat.
  expect(await page.getByRole('button', { name: 'Contact info' }).count()).toBe(1);
});

test('reports that our picture could not be uploaded even if its dialog was closed in the meantime', async () => {
  const { page } = inbox;
  const dialog = await choosePicture();
  const { faults } = people.network;
  const finishUpload = faults.hold({ on: 'POST /file' });
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.getByText('Updating').waitFor();
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  // Added while the upload is still held, so the request meets the error as soon as it is
  // released. No limit is given, so uploads keep failing until makeRoom is called.
  const makeRoom = faults.add({ on: 'POST /file', status: 507 });
  finishUpload();
  // The dialog is already gone, so the report has to appear outside it.
  await page.getByText('Failed to update profile.').waitFor();
  makeRoom();
});

test('when the upload of our picture ends, stays in the chat that the user has opened in the meantime', async () => {
  const { page } = inbox;
  const us = await page.evaluate(() => window.inbox.ourId());
  await inbox.openSection('Settings');
  await page.getByRole('button', { name: 'Your profile' }).last().click();
  const dialog = await inbox.openDialog({
    name: 'editProfilePictureModal',
    options: { conversationId: us },
  });
  await dialog.getByRole('button', { name: 'Remove' }).waitFor();
  await dialog.getByTestId('image-upload-section').click();
  await dialog.getByRole('button', { name: 'Clear' }).waitFor();
  const finishUpload = people.network.faults.hold({ on: 'POST /file' });
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.getByText('Updating').waitFor();
  // Another chat is opened while the upload is held and the picture dialog still open.
  await page.evaluate(async () => {
    window.inbox.openFromNotification(await window.inbox.addFriend('Dayo'));
  });
  finishUpload();
  await dialog.waitFor({ state: 'detached' });
  // By now the upload has ended and its dialog has closed, and the chat with Dayo must still be
  // the one shown.
  await page.getByTestId('header-conversation-name').getByText('Dayo').waitFor();
});

/**
 * Keeps the promise and not its result, so the community is joined once and later callers get the
 * same ids. They also find the room as earlier tests left it, with its messages, rights and
 * changed name.
 */
let lounge: Promise<{ id: string; us: string }> | undefined;

function joinLounge() {
  const { url, key } = people.network.communities;
  lounge ??= inbox.page.evaluate(
    address => window.manage.joinCommunity(address),
    `${url}/lounge?public_key=${key}`,
  );
  return lounge;
}
