/*
 * Drives the dialogs in a real page: code inside `page.evaluate` runs in the browser and opens
 * dialogs through `window.inbox`, while the test presses keys, clicks and waits from outside. The
 * tests share one inbox, so they close their dialogs and undo changes such as a full disk or a
 * right-to-left layout before the next one starts.
 */
import path from 'node:path';
import { expect, test } from 'vitest';
import { shareInbox } from '../../../tests/shared_inbox';
import type {} from './testing/dialogs_page';

/**
 * The module is loaded by the page, not by this test. The empty type import above vanishes at
 * runtime and only makes the module's types known here.
 */
const inbox = shareInbox({ module: path.join(import.meta.dirname, 'testing/dialogs_page.tsx') });

test('Escape closes a dialog that is still opening', async () => {
  const { page } = inbox;
  await page.evaluate(() => window.inbox.openDialog({ name: 'onionPathModal', options: {} }));
  // There is deliberately no wait for the dialog before this key press, since the test is about
  // the time before it has appeared.
  await page.keyboard.press('Escape');
  await page.evaluate(() => {
    window.inbox.openDialog({ name: 'keyboardShortcutsModal', options: {} });
  });
  // Wait for the second dialog before counting. Otherwise a count of 1 could be the first dialog,
  // still open.
  await inbox.findDialog('keyboardShortcutsModal').waitFor();
  await expect.poll(() => page.getByRole('dialog').count()).toBe(1);
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

test('draws a dialog whose code arrives right after the first attempt to draw it', async () => {
  await inbox.page.evaluate(() => window.dialogs.drawJustLoaded('Just loaded'));
  await inbox.page.getByText('Just loaded').waitFor();
});

test('the confirmation dialog stays open while its action runs; if the action asks another question, the dialog shows that one', async () => {
  const { page } = inbox;
  await page.evaluate(() => {
    const ask = (values: string[], onClickOk: (value?: string) => unknown) =>
      window.inbox.openDialog({
        name: 'confirmModal',
        options: {
          title: { token: 'warning' },
          okText: { token: 'okay' },
          radioOptions: { items: values.map(value => ({ value, label: value })) },
          onClickOk,
        },
      });
    ask(['now', 'later'], async value => {
      // The action hangs until the test sends "go-on", so the test decides how long the dialog has
      // to stay busy.
      await new Promise(resolve => window.addEventListener('go-on', resolve, { once: true }));
      // The second question is asked from within the action of the first, whose answer `value` is
      // still at hand. The title of the page carries both answers out to the test.
      ask(['here', 'there'], next => {
        document.title = `${value} ${next}`;
      });
    });
  });
  await page.getByRole('radio', { name: 'later' }).click();
  await page.getByRole('button', { name: 'Okay' }).press('Enter');
  await page.getByTestId('loading-spinner').waitFor();
  // Escape must have no effect while the action runs, so the first question still has to be there
  // afterwards.
  await page.keyboard.press('Escape');
  await page.getByRole('radio', { name: 'later' }).waitFor();

  await page.evaluate(() => window.dispatchEvent(new Event('go-on')));
  // Without `exact`, "here" would also match "there". This option is not clicked, so the title
  // "later here" also shows that the first option of the new question is selected from the start.
  await page.getByRole('radio', { name: 'here', exact: true }).waitFor();
  await page.getByRole('button', { name: 'Okay' }).press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await page.title()).toBe('later here');
});

test('shows an error if our new name could not be saved', async () => {
  const { page } = inbox;
  await page.evaluate(() => {
    const conversationId = window.inbox.ourId();
    window.inbox.openDialog({
      name: 'updateConversationDetailsModal',
      options: { conversationId },
    });
    // The disk is filled only after the request to open the dialog, so that saving the name is
    // what fails.
    window.inbox.fillDisk();
  });
  await page.getByTestId('update-profile-info-name-input').fill('Adaeze');
  await page.keyboard.press('Enter');
  // The dialog for our own name closes without waiting for the save, so the error has to reach the
  // user independently of it.
  await page.getByText('Something went wrong').waitFor();
  await page.evaluate(() => window.inbox.freeDisk());
});

test('when the user copies a link, records this only for links to our own websites', async () => {
  const { page } = inbox;
  const copy = async (urlToOpen: string) => {
    await page.evaluate(url => {
      window.inbox.openDialog({ name: 'openUrlModal', options: { urlToOpen: url } });
    }, urlToOpen);
    // The address must appear literally: if "<b>" or "&amp;" were interpreted as HTML, this text
    // would not be found.
    await page.getByRole('dialog').getByText(urlToOpen).waitFor();
    await page.getByTestId('copy-url-button').click();
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  };
  const ours = await page.evaluate(() => window.dialogs.APP_URL.DONATE);
  await copy('https://example.org/<b>x</b>&amp;');
  await copy(ours.replace('://', '://www.'));
  await copy(ours);
  await copy(ours);
  // `toMatchObject` also compares the length of arrays, so an entry for one of the other two
  // addresses would fail the test. Copying our link twice still gives a single entry.
  expect(await page.evaluate(() => window.dialogs.getUrlInteractions())).toMatchObject([
    { url: ours, interactions: [2] },
  ]);
});

test("in an Arabic interface, shows a link's address from left to right, and its host in lower case", async () => {
  const { page } = inbox;
  const url = 'https://exampie.com/سلام/I';
  // The host is passed with a capital "I" and expected with a small one, while the "I" at the end
  // of the path must stay a capital. The exact search below respects case.
  await page.evaluate(
    urlToOpen => {
      document.body.classList.add('rtl');
      window.inbox.openDialog({ name: 'openUrlModal', options: { urlToOpen } });
    },
    url.replace('pie', 'pIe'),
  );
  const places = await page
    .getByRole('dialog')
    .getByText(url, { exact: true })
    .evaluate(({ firstChild }) =>
      [0, 8, 18, 19, 24].map(index => {
        const letter = document.createRange();
        letter.setStart(firstChild!, index);
        letter.setEnd(firstChild!, index + 1);
        return letter.getBoundingClientRect().x;
      }),
    );
  // The positions are those of "h", the first and last letter of the host, and the slashes before
  // and after the Arabic word. Its own letters are left out, because they run from right to left.
  // `sort` works in place, hence the copy.
  expect(places).toEqual([...places].sort((one, other) => one - other));
  await page.evaluate(() => document.body.classList.remove('rtl'));
  await page.keyboard.press('Escape');
});

test('counts how often the dialog that asks for a donation is opened and closed, and how often its link is clicked', async () => {
  const { page } = inbox;
  const open = () =>
    page.evaluate(() => {
      window.inbox.openDialog({ name: 'vessaCTAModal', options: { variant: 100 } });
    });
  await open();
  await page.getByTestId('cta-confirm-button').click();
  await page.getByText('Open URL').waitFor();
  await page.keyboard.press('Escape');
  await open();
  await page.getByTestId('cta-cancel-button').click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // The first round ends with a click on the link, the second with "Cancel". Both count as closed,
  // so there are two closes but only one action.
  expect(await page.evaluate(() => window.dialogs.getCtaInteractionsForCta(100))).toMatchObject({
    open: 2,
    action: 1,
    close: 2,
  });
});
