/** The main window for people who use the keyboard, or both keyboard and mouse. */
import path from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type {} from '../ts/screens/conversation/timeline/testing/timeline_page';
import { type Inbox, startInbox } from './inbox';

/**
 * One application with one open chat serves all tests here, so messages, selections and open menus
 * carry over from one test to the next. Only the draft is emptied in between. A test that opens a
 * menu or dialog, or selects messages, therefore has to close it again before it ends.
 */
let inbox: Inbox;
beforeAll(async () => {
  const module = path.join(
    import.meta.dirname,
    '../ts/screens/conversation/timeline/testing/timeline_page.ts',
  );
  // `timeline_page.ts` replaces the default module and provides `window.timeline`, which fills the
  // chats that the tests look for.
  inbox = await startInbox({ module });
  await inbox.page.evaluate(() => window.timeline.fillWithEveryKind());
  await inbox.page.getByTestId('chat-list').getByRole('button', { name: 'Bisi' }).click();
  await findMessage('What?').waitFor();
}, 90_000);
afterAll(() => inbox.stop());
// `fill` also focuses the field, so every test begins with the focus in the composer.
beforeEach(() => getDraft().fill(''));

const getDraft = () => inbox.page.getByTestId('message-input-text-area');
const findMessage = (text: string) => inbox.page.locator('[id^=msg-]', { hasText: text }).last();
/**
 * Combined with another locator by `and`, this waits until that very element has the focus.
 */
const getFocused = () => inbox.page.locator(':focus');
const press = async (...keys: string[]) => {
  for (const key of keys) await inbox.page.keyboard.press(key);
};

test('Space presses what has the focus, and letters go to the draft', async () => {
  const { page } = inbox;
  await page.getByRole('link', { name: 'example.org' }).press('Space');
  await page.getByRole('dialog').waitFor();
  await press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.getByRole('tab', { name: 'Unread' }).press('Space');
  await page.getByText('All caught up!').waitFor();
  await page.getByRole('tab', { name: 'All' }).press('Space');
  // None of the three presses of Space may have ended up in the draft. The focus is now on the tab
  // "All", so the first letter typed next has to move it to the composer. Otherwise the space in
  // "all right" would press the tab again.
  expect(await getDraft().innerText()).toBe('');
  await page.keyboard.type('all right');
  expect(await getDraft().innerText()).toBe('all right');
});

test('letters and shortcuts close an open menu, and none of them is lost', async () => {
  const { page } = inbox;
  await findMessage('What?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Reply' }).waitFor();
  // Typed while the menu is still open. If the letter that closes it were lost, the message would
  // read "here are you" and the wait below would fail.
  await page.keyboard.type('where are you');
  await press('Enter');
  await findMessage('where are you').waitFor();
  await findMessage('What?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Reply' }).waitFor();
  await press('Control+u');
  await page.getByRole('menuitem', { name: 'Photos' }).waitFor();
  // `count` doesn't wait, so it comes after the new menu has appeared. It shows that the old menu
  // is gone and not merely covered.
  expect(await page.getByRole('menuitem', { name: 'Reply' }).count()).toBe(0);
  await press('Escape');
});

test('while messages are selected, the search field works, and Delete still deletes them', async () => {
  const { page } = inbox;
  await findMessage('What?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Select' }).click();
  const search = page.getByPlaceholder('Search chats and messages');
  await search.click();
  await page.keyboard.type('Bisi');
  await press('Backspace');
  expect(await search.inputValue()).toBe('Bis');
  // This Escape leaves the search field but must not end the selection: the next click adds a
  // second message to "What?", and the dialog then speaks of "these messages".
  await press('Escape');
  await findMessage('Yes!').click();
  await press('Delete');
  await page.getByRole('dialog').getByText('these messages').waitFor();
  // The first Escape closes only the dialog, and nothing is deleted. The second ends the
  // selection, and has to wait until the dialog is gone.
  await press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await press('Escape');
  await page.getByTestId('delete-selected-messages').waitFor({ state: 'detached' });
});

test('the focus stays in "New Message" after a failure, and returns to "New chat"', async () => {
  const { page } = inbox;
  await page.getByRole('button', { name: 'New chat' }).press('Enter');
  await press('Tab', 'Tab', 'Space');
  const field = page.getByTestId('new-vessa-conversation');
  await field.and(getFocused()).waitFor();
  await page.keyboard.type('05 is no id');
  await press('Enter');
  await page.getByTestId('error-message').waitFor();
  await field.and(getFocused()).waitFor();
  await page.getByTestId('back-button').press('Enter');
  // Both steps back use a button with the same test id. Without this wait, the second press could
  // hit the button of the panel that is just closing.
  await field.waitFor({ state: 'detached' });
  await page.getByTestId('back-button').press('Enter');
  await page.getByRole('button', { name: 'New chat' }).and(getFocused()).waitFor();
});

test('a notice has no reactions, so their shortcut leaves no trace on it', async () => {
  const { page } = inbox;
  // The clipboard serves as a detector: if the shortcut left something behind that Control+c
  // copies, "kept" would be overwritten.
  await page.evaluate(() => navigator.clipboard.writeText('kept'));
  await findMessage('Media saved by').focus();
  await press('Control+Shift+E');
  await page.getByPlaceholder('Search chats and messages').focus();
  await press('Control+c');
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('kept');
});
