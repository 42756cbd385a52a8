/** Tests that people can use the main window with the keyboard or a screen reader. */
import path from 'node:path';
import axe from 'axe-core';
import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type {} from '../ts/screens/conversation/timeline/testing/timeline_page';
import { CTAVariant, type DialogToOpen, type UserSettingsPage } from '../ts/shared/dialogs';
import { shareInbox } from './shared_inbox';

const inbox = shareInbox({
  module: path.join(
    import.meta.dirname,
    '../ts/screens/conversation/timeline/testing/timeline_page.ts',
  ),
});
beforeAll(async () => {
  await inbox.page.evaluate(() => window.timeline.fillWithEveryKind());
  await inbox.openChat('Bisi');
  await inbox.findMessage('What?').waitFor();
});

const getFocused = () => inbox.page.locator(':focus');

test('the space bar presses the focused control, and typed letters are added to the draft of the message', async () => {
  const { page } = inbox;
  await page.getByRole('link', { name: 'example.org' }).press('Space');
  await page.getByRole('dialog').waitFor();
  await inbox.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.getByRole('tab', { name: 'Unread' }).press('Space');
  await page.getByText('All caught up!').waitFor();
  await page.getByRole('tab', { name: 'All' }).press('Space');
  expect(await inbox.findDraft().innerText()).toBe('');
  await page.keyboard.type('all right');
  expect(await inbox.findDraft().innerText()).toBe('all right');
  await inbox.findDraft().fill('');
});

test('typed letters choose an entry of the open menu, and a shortcut closes the menu and still takes effect', async () => {
  const { page } = inbox;
  await inbox.findMessage('What?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Reply' }).waitFor();
  await page.keyboard.type('nothing');
  await inbox.press('Enter');
  await page.getByRole('menuitem').first().waitFor({ state: 'detached' });
  await inbox.findMessage('What?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Reply' }).waitFor();
  await page.keyboard.type('rep');
  await inbox.press('Enter');
  const reply = page.getByTestId('quote-composition');
  await reply.waitFor();
  expect(await inbox.findDraft().innerText()).toBe('');
  await inbox.press('Escape');
  await reply.waitFor({ state: 'detached' });
  await inbox.findMessage('What?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Reply' }).waitFor();
  await inbox.press('Control+u');
  await page.getByRole('menuitem', { name: 'Photos' }).and(getFocused()).waitFor();
  expect(await page.getByRole('menuitem', { name: 'Reply' }).count()).toBe(0);
  await inbox.press('Escape');
});

test('while a call rings, key presses go to the call instead of an open menu or dialog', async () => {
  const { page } = inbox;
  const id = await inbox.addFriend('Emeka');
  const ring = () =>
    page.evaluate(pubkey => window.inbox.tellOfCall({ change: 'incomingCall', pubkey }), id);
  const endCall = () => page.evaluate(() => window.inbox.tellOfCall({ change: 'endCall' }));
  const card = page.getByRole('alertdialog', { name: 'Emeka is calling' });

  await inbox.findMessage('What?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Reply' }).waitFor();
  await ring();
  await card.waitFor();
  await inbox.press('Tab');
  await card.getByRole('button', { name: 'Decline' }).and(getFocused()).waitFor();
  await endCall();
  await card.waitFor({ state: 'detached' });

  const dialog = await inbox.openDialog({
    name: 'userProfileModal',
    options: { conversationId: id, realVessaId: null },
  });
  await dialog.waitFor();
  await ring();
  await card.waitFor();
  // Each of these keys would close the dialog, but must go to the call.
  await inbox.press('Enter', 'Escape');
  await endCall();
  await card.waitFor({ state: 'detached' });
  expect(await dialog.count()).toBe(1);
  await inbox.press('Escape');
  await dialog.waitFor({ state: 'detached' });
});

test('while messages are selected, the search field can still be used, and the Delete key deletes the messages', async () => {
  const { page } = inbox;
  await inbox.findMessage('What?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Select' }).click();
  const search = page.getByPlaceholder('Search chats and messages');
  await search.click();
  await page.keyboard.type('Bisi');
  await inbox.press('Backspace');
  expect(await search.inputValue()).toBe('Bis');
  await inbox.press('Escape');
  await inbox.findMessage('Yes!').click();
  await inbox.press('ArrowUp', 'Space');
  expect(await page.locator('.message-selected').count()).toBe(3);
  await inbox.press('Delete');
  await page.getByRole('dialog').getByText('these messages').waitFor();
  await inbox.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await inbox.press('Escape');
  await page.getByTestId('delete-selected-messages').waitFor({ state: 'detached' });
});

test('the field of "New Message" keeps the focus after an error; going back returns the focus to the button "New chat"', async () => {
  const { page } = inbox;
  await page.getByRole('button', { name: 'New chat' }).press('Enter');
  await inbox.press('Tab', 'Tab', 'Space');
  const field = page.getByTestId('new-vessa-conversation');
  await field.and(getFocused()).waitFor();
  await page.keyboard.type('05 is no id');
  await inbox.press('Enter');
  await page.getByTestId('error-message').waitFor();
  await field.and(getFocused()).waitFor();
  await page.getByTestId('back-button').press('Enter');
  await field.waitFor({ state: 'detached' });
  await page.getByTestId('back-button').press('Enter');
  await page.getByRole('button', { name: 'New chat' }).and(getFocused()).waitFor();
});

test('in a small window, the button of a dialog is visible without scrolling, and does not cover the focused row', async () => {
  const { page } = inbox;
  const conversationId = await inbox.addFriend('Funke');
  await inbox.openChat('Funke');
  await page.evaluate(() => window.setZoomFactor(1.5));
  const dialog = await inbox.openDialog({
    name: 'conversationSettingsModal',
    options: { conversationId, settingsModalPage: 'disappearing_message', standalonePage: true },
  });
  const isInSight = (control: Locator) =>
    control.evaluate(element => {
      const { x, y, width, height } = element.getBoundingClientRect();
      return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    });
  await dialog.getByText('Disappear After Send').click();
  expect(await isInSight(dialog.getByRole('button', { name: 'Set' }))).toBe(true);
  for (const row of await dialog.getByRole('radio').all()) {
    await row.focus();
    expect(await isInSight(row)).toBe(true);
  }
  await inbox.press('Escape');
  await page.evaluate(() => window.setZoomFactor(1));
  await inbox.openChat('Bisi');
});

test('Tab reaches the controls inside the emoji panel', async () => {
  await inbox.findDraft().focus();
  await inbox.press('Shift+Tab', 'Enter');
  const picker = inbox.page.locator('em-emoji-picker').and(getFocused());
  await picker.waitFor();
  for (let count = 0; count < 3; count++) {
    await inbox.press('Tab');
    expect(await picker.count()).toBe(1);
  }
  await inbox.press('Escape');
});

test('ending a selection of messages does not scroll the chat', async () => {
  const { page } = inbox;
  await inbox.findMessage('This one was not sent').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Select' }).click();
  await page.getByTestId('delete-selected-messages').waitFor();
  const list = page.locator('#messages-container');
  await list.evaluate(element => {
    element.scrollTop = 0;
  });
  await inbox.press('Escape');
  await page.getByTestId('delete-selected-messages').waitFor({ state: 'detached' });
  const scrollTop = await list.evaluate(async element => {
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    return element.scrollTop;
  });
  expect(scrollTop).toBeLessThan(50);
});

test('when a pressed button disappears, its dialog, pane or chat keeps the focus', async () => {
  const { page } = inbox;
  await inbox.addFriend('Ngozi');
  await inbox.openChat('Ngozi');
  await inbox.findButton('Send 👋 Hi!').press('Enter');
  await inbox.findButton('Send 👋 Hi!').waitFor({ state: 'detached' });
  await inbox.findDraft().and(getFocused()).waitFor();
  await page.keyboard.type('I am here');
  expect(await inbox.findDraft().innerText()).toBe('I am here');
  await inbox.findDraft().fill('');
  await inbox.openChat('Bisi');

  const dialog = await inbox.openDialog({
    name: 'updateConversationDetailsModal',
    options: { conversationId: await inbox.readId() },
  });
  await dialog.getByRole('button', { name: 'Clear' }).press('Enter');
  await dialog.getByPlaceholder('Enter your display name').and(getFocused()).waitFor();
  await inbox.press('Escape');
  await dialog.waitFor({ state: 'detached' });

  await inbox.press('Control+n');
  await page.getByRole('button', { name: 'Invite a Friend' }).press('Enter');
  await page.getByTestId('copy-button-account-id').press('Enter');
  await page.getByText('Account ID Copied').waitFor();
  await inbox.press('Tab');
  await page.getByTestId('vessa-link-helpdesk').and(getFocused()).waitFor();
  await inbox.press('Escape', 'Escape');
});

/** How often to press Tab at most. No screen has so many controls. */
const MOST_PRESSES = 200;

/**
 * Presses Tab through the whole window. Returns the controls that never get the focus, or get it while they
 * are out of sight.
 */
async function findUnreachable(): Promise<string[]> {
  const { page } = inbox;
  const controls = await page.evaluateHandle(() => {
    const all = document.querySelectorAll<HTMLElement>('button, a[href], input, [tabindex]');
    const canHaveFocus = (control: HTMLElement) =>
      control.tabIndex >= 0 &&
      !control.matches(':disabled') &&
      control.checkVisibility({ visibilityProperty: true });
    return new Set([...all].filter(canHaveFocus));
  });
  const countLeft = () => controls.evaluate(({ size }) => size);
  for (let pressed = 0; pressed < MOST_PRESSES && (await countLeft()) > 0; pressed++) {
    await inbox.press('Tab');
    await controls.evaluate(left => {
      const focused = document.activeElement as HTMLElement;
      const { top, bottom } = focused.getBoundingClientRect();
      if (top < innerHeight && bottom > 0) left.delete(focused);
    });
  }
  // Leave out controls that have disappeared meanwhile, such as those of a notice.
  return controls.evaluate(left =>
    [...left]
      .filter(({ isConnected }) => isConnected)
      .map(({ outerHTML }) => outerHTML.slice(0, 200)),
  );
}

test('Tab reaches every control of each screen and scrolls it into view', async () => {
  for (const name of ['Status', 'Calls', 'Wallet', 'Settings', 'Chat']) {
    await inbox.page.getByRole('navigation').getByRole('button', { name }).press('Enter');
    expect(await findUnreachable()).toEqual([]);
  }
});

test('the whole menu of a chat fits into the window when it is zoomed to 200 %', async () => {
  const { page } = inbox;
  await page.evaluate(() => window.setZoomFactor(2));
  await inbox.openMenu(inbox.findChat('Bisi'));
  const { top, bottom, height } = await page
    .getByRole('menu')
    .first()
    .evaluate(menu => {
      const { top, bottom } = menu.getBoundingClientRect();
      return { top, bottom, height: innerHeight };
    });
  expect(top).toBeGreaterThanOrEqual(0);
  expect(bottom).toBeLessThanOrEqual(height);
  await inbox.press('Escape');
  await page.evaluate(() => window.setZoomFactor(1));
});

test('"New chat" has only one scroll bar when the window is zoomed to 200 %', async () => {
  const { page } = inbox;
  await page.evaluate(() => window.setZoomFactor(2));
  await inbox.press('Control+n');
  const countScrollBars = () =>
    page.getByRole('region', { name: 'Messages' }).evaluate(pane => {
      const canScroll = (element: Element) =>
        element.scrollHeight > element.clientHeight &&
        getComputedStyle(element).overflowY === 'auto';
      return [...pane.querySelectorAll('*')].filter(canScroll).length;
    });
  await expect.poll(countScrollBars).toBe(1);
  await inbox.press('Escape');
  await page.evaluate(() => window.setZoomFactor(1));
});

test('opening a settings page moves the focus to it, and Escape returns to the list, also in a small window', async () => {
  const { page } = inbox;
  await page.evaluate(() => window.setZoomFactor(1.5));
  await inbox.openSection('Calls');
  await inbox.openSection('Settings');
  await page.getByRole('button', { name: 'Chat wallpaper' }).press('Enter');
  await page.getByRole('main').locator(':focus').waitFor();
  await inbox.press('Escape');
  const row = page.getByRole('button', { name: 'Chat wallpaper' });
  await row.waitFor();
  await page.evaluate(() => window.setZoomFactor(1));
  for (const opener of [row, page.getByRole('button', { name: 'General' })]) {
    await opener.press('Enter');
    await opener.and(getFocused()).waitFor({ state: 'detached' });
    await inbox.press('Escape');
    await opener.and(getFocused()).waitFor();
  }
  await page.getByRole('button', { name: 'Transactions' }).press('Enter');
  await inbox.findButton('Wallet').and(getFocused()).waitFor();
  await inbox.openSection('Chat');
});

test('when a status composer closes, the button that opened it gets the focus again', async () => {
  await inbox.openSection('Status');
  const opener = inbox.findButton('Text status');
  const field = inbox.page.getByPlaceholder('Type a status');
  await opener.press('Enter');
  await field.and(getFocused()).waitFor();
  await inbox.press('Tab', 'Enter');
  await opener.and(getFocused()).waitFor();
  await opener.click();
  await field.fill('At the market');
  // The button is disabled while the status is being saved.
  await inbox.findButton('Share').press('Enter');
  await opener.and(getFocused()).waitFor();
  await inbox.openSection('Chat');
});

test('while the details of a message cover the chat, typed letters are not added to the draft; closing them focuses the draft', async () => {
  const { page } = inbox;
  await inbox.findMessage('What?').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Info' }).click();
  await page.getByRole('complementary').and(getFocused()).waitFor();
  await inbox.findDraft().waitFor({ state: 'hidden' });
  await inbox.press('x', 'Tab', 'Enter');
  await inbox.findDraft().and(getFocused()).waitFor();
  expect(await inbox.findDraft().textContent()).toBe('');
});

test('the shortcut for reactions does nothing on an information line in a chat, such as "Media saved by …"', async () => {
  const { page } = inbox;
  await page.evaluate(() => navigator.clipboard.writeText('kept'));
  await inbox.findMessage('Media saved by').focus();
  await inbox.press('Control+Shift+E');
  await page.getByPlaceholder('Search chats and messages').focus();
  await inbox.press('Control+c');
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('kept');
});

test('Ctrl+C copies the focused message, also after a dialog was closed, but not after the settings were opened', async () => {
  const { page } = inbox;
  const readClipboard = () => page.evaluate(() => navigator.clipboard.readText());
  await inbox.findMessage('What?').focus();
  await inbox.press('Control+/');
  await page.getByRole('dialog').waitFor();
  await inbox.press('Escape');
  await inbox.findMessage('What?').and(getFocused()).waitFor();
  await inbox.press('Control+c');
  await expect.poll(readClipboard).toBe('What?');

  await page.evaluate(() => navigator.clipboard.writeText('kept'));
  await inbox.press('Control+,');
  await page.getByRole('heading', { name: 'Settings' }).first().waitFor();
  await inbox.openSection('Chat');
  await inbox.findDraft().and(getFocused()).waitFor();
  await inbox.press('Control+c');
  expect(await readClipboard()).toBe('kept');
});

/**
 * The accessibility rules that are not checked: they concern the colours of the themes, or only web pages.
 */
const LEFT_OUT = [
  'color-contrast',
  'heading-order',
  'label-content-name-mismatch',
  'meta-viewport',
  'region',
];

async function findFaults(screen: string): Promise<string[]> {
  return inbox.page.evaluate(
    async ([screen, leftOut]) => {
      const rules = Object.fromEntries(leftOut.map(id => [id, { enabled: false }]));
      const { violations } = await window.axe.run(document, { rules });
      return violations.flatMap(({ id, nodes }) =>
        nodes.map(({ html }) => `${screen}, ${id}: ${html.slice(0, 200)}`),
      );
    },
    [screen, LEFT_OUT] as const,
  );
}

declare global {
  interface Window {
    axe: typeof axe;
  }
}

test('Ctrl+0 resets the zoom, as the View menu says', async () => {
  const readWidth = () => inbox.page.evaluate(() => window.innerWidth);
  const width = await readWidth();
  await inbox.press('Control+=');
  await expect.poll(readWidth).toBeLessThan(width);
  await inbox.press('Control+0');
  await expect.poll(readWidth).toBe(width);
});

test('every screen and dialog has names, roles and states for screen readers', async () => {
  const { page } = inbox;
  await page
    .getByRole('article', { name: /^Bisi: Have you seen .* example.org., \d\d:\d\d$/ })
    .waitFor();
  await page.getByRole('article', { name: /^You: Yes!, \d\d:\d\d, Sent$/ }).waitFor();

  await page.evaluate(axe.source);
  const faults = await findFaults('chat');
  const conversationId = await page.evaluate(() => window.inbox.addFriend('Bola'));
  await page.getByTestId('chat-list').getByRole('button', { name: 'Bola' }).click();
  const group = `03${'7c'.repeat(32)}`;
  const us = await page.evaluate(() => window.inbox.ourId());
  const dialogs: DialogToOpen[] = [
    { name: 'inviteContactModal', options: { conversationId: group } },
    { name: 'blockOrUnblockModal', options: { action: 'block', pubkeys: [conversationId] } },
    { name: 'updateConversationDetailsModal', options: { conversationId: group } },
    { name: 'groupMembersModal', options: { conversationId: group } },
    { name: 'userProfileModal', options: { conversationId, realVessaId: null } },
    { name: 'nickNameModal', options: { conversationId } },
    { name: 'onionPathModal', options: {} },
    { name: 'deleteAccountModal', options: {} },
    { name: 'editProfilePictureModal', options: { conversationId: us } },
    { name: 'hideRecoveryPasswordModal', options: { state: 'firstWarning' } },
    { name: 'openUrlModal', options: { urlToOpen: 'https://example.org' } },
    { name: 'vessaCTAModal', options: { variant: CTAVariant.DONATE_GENERIC } },
    { name: 'keyboardShortcutsModal', options: {} },
    ...(['default', 'notifications', 'disappearing_message'] as const).map(
      (settingsModalPage): DialogToOpen => ({
        name: 'conversationSettingsModal',
        options: { conversationId, settingsModalPage, standalonePage: true },
      }),
    ),
  ];
  const open = async (dialog: DialogToOpen) => {
    await page.evaluate(wanted => window.inbox.openDialog(wanted), dialog);
    await page.locator(`[data-modal-id=${dialog.name}]`).waitFor();
  };
  for (const dialog of dialogs) {
    await open(dialog);
    faults.push(...(await findFaults(dialog.name)));
    await inbox.press('Escape');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  }
  for (const name of ['Status', 'Calls', 'Wallet']) {
    await page.getByRole('navigation').getByRole('button', { name }).click();
    faults.push(...(await findFaults(name)));
  }
  const pages: UserSettingsPage[] = [
    ...(['default', 'privacy', 'password', 'notifications', 'conversations'] as const),
    ...(['blocked-contacts', 'preferences', 'help', 'recovery-password'] as const),
    ...(['network', 'appearance'] as const),
  ];
  for (const userSettingsPage of pages) {
    await open({ name: 'userSettingsModal', options: { userSettingsPage } });
    faults.push(...(await findFaults(userSettingsPage)));
  }
  expect(faults).toEqual([]);

  const colours = page.getByRole('radiogroup').getByRole('radio', { checked: true });
  expect(await colours.count()).toBe(1);
  const system = page.getByRole('switch', { name: 'Auto', checked: false });
  await system.press('Space');
  await page.getByRole('switch', { name: 'Auto', checked: true }).waitFor();
}, 90_000);

test('draws Arabic messages from right to left with the time at their end, and writes dates in the chosen language', async () => {
  const openBisi = async () => {
    await inbox.page.getByRole('navigation').getByRole('button', { name: 'Chat' }).click();
    await inbox.openChat('Bisi');
  };
  /** Returns how far the time of a message is from the left or right edge of its bubble, in pixels. */
  const measure = (text: string, edge: 'left' | 'right') =>
    inbox
      .findMessage(text)
      .locator('.zl-bubble')
      .evaluate((bubble, edge) => {
        const time = bubble.lastElementChild!.getBoundingClientRect();
        return Math.abs(time[edge] - bubble.getBoundingClientRect()[edge]);
      }, edge);
  for (const LANGUAGE of ['en', 'ar']) {
    if (LANGUAGE === 'ar') await inbox.restart(undefined, { LANGUAGE });
    await openBisi();
    await inbox.findMessage('example.org').waitFor();
    expect(await measure('example.org', 'right')).toBeLessThan(12);
    expect(await measure('الاجتماع', 'left')).toBeLessThan(12);
  }
  await inbox.restart(undefined, { LANGUAGE: 'ha' });
  await openBisi();
  await inbox.page.getByText('rana 1').first().waitFor();
}, 90_000);
