/** Tests the settings in a real window, also after a restart. */
import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import path from 'node:path';
import { expect, test } from 'vitest';
import { closeRestarted } from '../../../tests/application';
import { shareInbox } from '../../../tests/shared_inbox';

/**
 * The tests share this inbox, so what one of them changes is still there for the next, and their
 * order matters. The variable is for the Giphy switch, which the privacy page draws only if its
 * feature flag is on.
 */
const inbox = shareInbox({ env: { VESSA_CAN_TOGGLE_GIPHY: '1' } });

/**
 * Reads `inbox.page` at each call, so that it also works after a restart.
 */
const get = (id: string) => inbox.page.getByTestId(id);
/**
 * Playwright also accepts a button whose name merely contains `name`, so there may be several. The
 * first one is used.
 */
const openPage = async (name: string) => {
  await inbox.openSection('Settings');
  await inbox.page.getByRole('button', { name }).first().click();
};

/**
 * The pages with the test ids of their switches. 'enable-microphone' is not among them, because
 * switching calls on may change it too. The first test checks it separately.
 */
const SWITCHES = {
  Privacy: [
    'enable-calls',
    'enable-communities-message-requests',
    'enable-read-receipts',
    'enable-typing-indicators',
    'enable-link-previews',
    'enable-giphy-integration',
  ],
  Chats: ['conversation-trimming', 'spell-check', 'audio-message-autoplay'],
  'Notification Settings': ['audio-notifications'],
  Appearance: ['auto-dark-mode', 'hide-menu-bar'],
  General: ['auto-update', 'keep-in-tray'],
};
/**
 * Switching these on opens a question. They must be off when the test starts: switching off calls
 * or link previews asks nothing, and the test would wait for the button in vain.
 */
const ASKS_FIRST = ['enable-calls', 'enable-link-previews', 'enable-giphy-integration'];

/**
 * A missing attribute gives null, which counts as off.
 */
const isOn = async (id: string) =>
  (await get(`${id}-settings-row`).getAttribute('aria-checked')) === 'true';

test('every switch in the settings can be changed, and keeps its new state after a restart', async () => {
  const chosen: Record<string, boolean> = {};
  for (const [page, ids] of Object.entries(SWITCHES)) {
    await openPage(page);
    for (const id of ids) {
      // The test doesn't assume a certain default. It remembers the opposite of what it finds.
      const before = await isOn(id);
      if (ASKS_FIRST.includes(id)) {
        // The second click of each double click must have no effect.
        await get(`${id}-settings-row`).dblclick();
        // Playwright waits until the button is there, so the dialog needs no separate wait.
        await get('vessa-confirm-ok-button').dblclick();
      } else await get(`${id}-settings-row`).click();
      // Storing takes a moment, so the state is polled. The message names the switch if it never
      // changes.
      await expect.poll(() => isOn(id), { message: id }).toBe(!before);
      chosen[id] = !before;
    }
  }
  await openPage('Notification Settings');
  await get('set-notifications-count-settings-row').click();
  await openPage('General');
  await get('send-with-enterForNewLine-settings-row').click();

  await inbox.restart();
  for (const [page, ids] of Object.entries(SWITCHES)) {
    await openPage(page);
    // Read once, without polling: the row must show the stored state as soon as it is drawn. A
    // poll would hide a switch that starts out wrong and corrects itself later.
    for (const id of ids) expect(await isOn(id), id).toBe(chosen[id]);
  }
  // Switches notifications off and on again. The count, which was changed before the restart, must
  // be on afterwards.
  await openPage('Notification Settings');
  for (const _ of ['off', 'on']) await get('notifications-settings-row').click();
  await expect.poll(() => isOn('set-notifications-count')).toBe(true);
  // Choose a light and a dark theme. One of them doesn't match the desktop's colours, so the application
  // stops following these.
  await openPage('Appearance');
  for (const theme of ['light', 'dark']) {
    await get(`classic-${theme}-themes-settings-menu-item`).click();
  }
  await expect.poll(() => isOn('auto-dark-mode')).toBe(false);
  // Calls need the microphone, so switching it off also switches calls off.
  await openPage('Privacy');
  // No step above clicks this switch. It has to be on because calls were switched on.
  expect(await isOn('enable-microphone')).toBe(true);
  await get('enable-microphone-settings-row').click();
  await expect.poll(() => isOn('enable-calls')).toBe(false);
}, 120_000);

test('if a setting could not be saved, shows an error and returns its switch to the old state', async () => {
  const { userDataPath } = inbox.application;
  // A folder with this name stops the main process from writing its settings, like a full disk.
  const obstacle = path.join(userDataPath, 'config.json.new');
  // Without `recursive`, `mkdir` fails if the name is taken. A result of true thus means that the
  // folder was made just now and stays in the way.
  const isInTheWay = () =>
    mkdir(obstacle).then(
      () => true,
      // A file with this name exists while the main process is saving an earlier change. Try again until it
      // is gone.
      () => false,
    );
  await expect.poll(isInTheWay).toBe(true);
  for (const [page, id] of [
    ['Privacy', 'enable-microphone'],
    ['General', 'auto-update'],
    ['General', 'keep-in-tray'],
    ['Chats', 'conversation-trimming'],
  ]) {
    await openPage(page);
    const before = await isOn(id);
    await get(`${id}-settings-row`).click();
    // Waits for the error before reading the switch. Read right after the click, it could show the
    // old state merely because nothing had happened yet.
    await inbox.closeNotice('Something went wrong');
    expect(await isOn(id), id).toBe(before);
  }
  // The next tests use the same application and must be able to save again.
  await rm(obstacle, { recursive: true });
});

test('if signing out of the account service fails, shows an error and stays signed in', async () => {
  const { page } = inbox;
  // Writes the stored sign-in directly, so the test needs no account service. The disk is filled
  // last, since the two values couldn't be stored otherwise.
  await page.evaluate(async () => {
    await window.setSettingValue('dudizuz-account-token', 'token');
    await window.setSettingValue('dudizuz-account-line', '09738152794');
    window.inbox.fillDisk();
  });
  await openPage('Privacy');
  await page.getByRole('button', { name: 'Sign out' }).click();
  await inbox.closeNotice('Something went wrong');
  await page.evaluate(() => window.inbox.freeDisk());
  // Leaves the page and comes back, so the section is drawn anew. It must still offer to sign out,
  // as the failed attempt changed nothing.
  await openPage('Chats');
  await openPage('Privacy');
  await page.getByRole('button', { name: 'Sign out' }).click();
  // This button belongs to the form, which is drawn only when the user isn't signed in.
  await page.getByRole('button', { name: 'Sign in' }).waitFor();
});

test("ten clicks on the application's commit id in the settings make the debug menu available", async () => {
  const { page } = inbox;
  await page.getByRole('button', { name: 'Your profile' }).first().click();
  // The button shows "Unknown" if the application was built without a Git history.
  await page.getByRole('button', { name: /^([0-9a-f]{8}|Unknown)$/ }).click({ clickCount: 10 });
  // Playwright waits for this button, so the test fails here if the ten clicks had no effect.
  await page.getByRole('button', { name: 'Debug menu' }).click();
  await page.getByRole('dialog').waitFor();
  // Closes the dialog, so that it doesn't cover the window in the next test.
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

test('keeps the chosen wallpaper, and draws it in the resolution of the screen', async () => {
  const measureTile = () =>
    inbox.page.evaluate(async () => {
      // The property holds a CSS `url(…)` with or without quotes. The expression takes what is
      // between them: both url("a.png") and url(a.png) give a.png.
      const wallpaper = document.documentElement.style.getPropertyValue('--zl-wallpaper');
      const tile = new Image();
      tile.src = /url\("?(.+?)"?\)/.exec(wallpaper)![1];
      // An image has no width before it is loaded, so this must come before reading it.
      await tile.decode();
      return tile.width;
    });
  await openPage('Chat wallpaper');
  await inbox.page.getByRole('button', { name: 'Adire' }).click();
  // The tile is 288 pixels wide at a zoom factor of 1. At 1.5 it must be 288 × 1.5 = 432 pixels
  // wide, so it is drawn anew and not just stretched.
  await expect.poll(measureTile).toBe(288);
  await inbox.page.evaluate(() => window.setZoomFactor(1.5));
  await expect.poll(measureTile).toBe(432);
  // Goes back to the normal zoom, so that the tile must have 288 pixels again after the restart.
  await inbox.page.evaluate(() => window.setZoomFactor(1));
  await inbox.restart();
  await expect.poll(measureTile).toBe(288);
}, 60_000);

test('changes the password only once if Enter is pressed repeatedly, and then opens the application with the new password', async () => {
  // Opens the password page for `action`, fills in its fields from first to last and presses Enter
  // three times. The passwords must be in the order of the fields: for 'change' the current one,
  // then the new one twice.
  const change = async (action: string, ...passwords: string[]) => {
    await openPage('Privacy');
    await get(`${action}-password-settings-row`).click();
    const fields = inbox.page.locator('[data-modal-id=userSettingsModal] input');
    for (const [index, password] of passwords.entries()) await fields.nth(index).fill(password);
    await fields.last().focus();
    // Doesn't wait between the presses, so the later ones can arrive while the first is still
    // being handled.
    for (const _ of [1, 2, 3]) await inbox.page.keyboard.press('Enter');
  };
  await change('set', 'first one', 'first one');
  // Opens the page while the password is still being set. The page must then show that there is one.
  await openPage('Privacy');
  await inbox.page.getByText('Your password has been set').waitFor();
  // This row exists only while a password is stored, so the open page must have noticed the new
  // one by itself.
  await get('change-password-settings-row').waitFor();
  await change('change', 'first one', 'second one', 'second one');
  await inbox.page.getByText('Your password has been changed').waitFor();
  // A second run of the change would start from 'first one', which is no longer the password, and
  // would fail. The count doesn't wait, so it comes after the message of success.
  expect(await inbox.page.getByText('Failed to').count()).toBe(0);

  await inbox.restart('second one');
  // The page opens a password dialog before it shows the words. The old password is tried first
  // and must be refused.
  await openPage('Wallet & Keys');
  const dialog = inbox.page.getByRole('dialog');
  await dialog.getByTestId('password-input').fill('first one');
  await dialog.getByTestId('password-input').press('Enter');
  await dialog.getByText('Incorrect password').waitFor();
  // The words must not be in the document at all, not even covered by the dialog.
  expect(await get('recovery-password-seed-modal').count()).toBe(0);
  await dialog.getByTestId('password-input').fill('second one');
  await dialog.getByTestId('password-input').press('Enter');
  // Asks the application itself for the words, to compare them with those on the page.
  const words = await inbox.page.evaluate(() => window.inbox.getWords());
  expect(await get('recovery-password-seed-modal').innerText()).toBe(words);

  await change('remove', 'second one');
  await inbox.page.getByText('Your password has been removed').waitFor();
  // Gives no password this time, as the application must open without one.
  await inbox.restart();
}, 120_000);

test('leaves no personal data on a cleared device', async () => {
  const { page, application } = inbox;
  // Collects what to search for while it still exists: the id and name of a friend, our own id and
  // the recovery words.
  const secrets = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Bisi Adeyemi');
    return [id, 'Bisi Adeyemi', window.inbox.ourId(), window.inbox.getWords() as string];
  });
  // Starts to wait before the clicks that lead to the restart, so that it can't be missed. The
  // promise is awaited after the last click.
  const restarted = application.waitForRestart();
  await openPage('Log out');
  // Holding Enter down must confirm only the first question.
  await get('vessa-confirm-ok-button').focus();
  // Further calls of `down` without an `up` are sent as repeats of a held key, not as new presses.
  for (const _ of [1, 2, 3]) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  // The second question must still be open. If a repeat had confirmed it too, this text would be
  // gone.
  await page.getByText('Are you sure you want to clear your device?').waitFor();
  await get('vessa-confirm-ok-button').click();
  // There is no network, so the latest changes can't be uploaded.
  await page.getByText('you may lose: your latest changes').waitFor();
  await page.getByRole('button', { name: 'Clear Device' }).click();

  const newPage = await restarted;
  await newPage.getByText('Create Account').waitFor();
  // Searches the whole folder of the application, including its subfolders. Folders are in the
  // list too and are filtered out below.
  const names = await readdir(application.userDataPath, { recursive: true, withFileTypes: true });
  for (const file of names.filter(name => name.isFile())) {
    // Without an encoding this gives a Buffer, whose `includes` also finds text within binary
    // files. A file that can't be read, for example because it has just been deleted, counts as
    // empty.
    const content = await readFile(path.join(file.parentPath, file.name)).catch(() => '');
    for (const secret of secrets) expect(content.includes(secret), file.name).toBe(false);
  }
  await closeRestarted(application, newPage);
}, 120_000);
