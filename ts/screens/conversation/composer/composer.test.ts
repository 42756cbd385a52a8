import path from 'node:path';
import { expect, test } from 'vitest';
import { shareInbox } from '../../../../tests/shared_inbox';
import type {} from './testing/composer_page';

const inbox = shareInbox({ module: path.join(import.meta.dirname, 'testing/composer_page.ts') });

async function openChat(name: string): Promise<void> {
  await inbox.addFriend(name);
  await switchTo(name);
}

/**
 * Opens a chat and waits until its text field has the focus. Text typed earlier would go to the previous
 * chat.
 */
async function switchTo(name: string): Promise<void> {
  await inbox.openChat(name);
  await getField().and(inbox.page.locator(':focus')).waitFor();
}

const getField = () => inbox.page.getByRole('textbox', { name: 'Message', exact: true });
const getMessages = () => inbox.page.locator('[id^=msg-]');

test('sends the typed text, and then a reply to it, whose quote leaves the composer', async () => {
  const { page } = inbox;
  await openChat('Bisi');
  await page.keyboard.type('Hello <b>Bisi</b> & all');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('how are you?');
  await page.keyboard.press('Enter');
  await getMessages().waitFor();
  expect(await getMessages().innerText()).toContain('Hello <b>Bisi</b> & all\nhow are you?');

  await page.evaluate(() => window.composer.replyToNewest());
  const quote = page.getByTestId('quote-composition');
  await quote.waitFor();
  await getField().fill('I am fine');
  await page.keyboard.press('Enter');
  await expect.poll(() => getMessages().count()).toBe(2);
  expect(await quote.count()).toBe(0);
});

test('if a greeting could not be saved, shows an error and offers the greetings again', async () => {
  const { page } = inbox;
  await openChat('Zainab');
  await page.evaluate(() => window.inbox.fillDisk());
  await page.getByRole('button', { name: 'Send 🔥' }).click();
  await page.getByText('Something went wrong').waitFor();
  await page.evaluate(() => window.inbox.freeDisk());
  await page.getByRole('button', { name: 'Send 🔥' }).click();
  await getMessages().waitFor();
  const sent = await page.evaluate(() => window.composer.getOpenMessages());
  expect(sent).toEqual(['🔥']);
});

test('warns before sending the recovery password, and keeps it in the composer on "Cancel"', async () => {
  const { page } = inbox;
  await openChat('Chidi');
  const phrase = await page.evaluate(() => window.composer.getCurrentRecoveryPhrase()!);
  await page.keyboard.insertText(phrase.replaceAll(' ', '  '));
  await page.keyboard.press('Enter');
  await page.getByTestId('vessa-confirm-cancel-button').click();
  expect((await getField().innerText()).split(/\s+/)).toEqual(phrase.split(' '));
  expect(await getMessages().count()).toBe(0);

  await getField().press('Enter');
  await page.getByTestId('vessa-confirm-ok-button').click();
  await getMessages().waitFor();
  expect(await getField().innerText()).toBe('');
});

test('quotes a message before deleting it, and closes the notice about it when the corrected one is sent', async () => {
  const { page } = inbox;
  await openChat('Kemi');
  await page.keyboard.type('We meet at nine');
  await page.keyboard.press('Enter');
  await inbox.openMenu(inbox.findMessage('We meet at nine'));
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  const question = inbox.findDialog('confirmModal');
  await question.getByText('We meet at nine').waitFor();
  await question.getByText('Delete on this device only').click();
  await question.getByRole('button', { name: 'Delete', exact: true }).click();
  const notice = page.getByTestId('vessa-toast').filter({ hasText: 'Message deleted' });
  await notice.waitFor();
  await getField().click();
  await page.keyboard.type('We meet at ten');
  // Keeps the notice open, which would otherwise close automatically.
  await notice.hover();
  await page.keyboard.press('Enter');
  await notice.waitFor({ state: 'detached' });
});

test('sends mentions as account ids, and keeps the draft of each chat', async () => {
  const { page } = inbox;
  await openChat('Bola');
  await page.keyboard.type('@bo');
  await page.getByRole('option', { name: 'Bola' }).waitFor();
  await page.keyboard.press('Enter');
  await openChat('Emeka');
  expect(await getField().innerText()).toBe('');
  await switchTo('Bola');
  await page.keyboard.type('& :thumbsu');
  await page.getByRole('option').first().waitFor();
  await page.keyboard.press('Enter');
  // An invisible character precedes the mention.
  expect(await getField().innerText()).toBe('\u2063@Bola & 👍');
  expect(await getMessages().count()).toBe(0);
  await page.keyboard.press('Enter');
  await getMessages().waitFor();
  const sent = await page.evaluate(() => window.composer.getOpenMessages());
  expect(sent).toEqual([expect.stringMatching(/^@05[0-9a-f]{64} & 👍$/)]);
});

test('pastes several lines unchanged, and the Edit menu undoes and redoes inserting an emoji', async () => {
  const { page } = inbox;
  await openChat('Femi');
  await page.keyboard.type('one');
  await page.evaluate(() => navigator.clipboard.writeText('\r\n<two>\n\n'));
  await page.keyboard.press('Control+V');
  await page.keyboard.type(':smile');
  await page.getByRole('option').first().waitFor();
  await page.keyboard.press('Enter');
  const written = 'one\n<two>\n\n😄';
  expect(await getField().innerText()).toBe(written);

  const choose = async (name: string) => {
    // While chats are open, the menu bar is hidden until Alt is pressed.
    await page.keyboard.press('Alt');
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    await page.getByRole('menuitem', { name }).click();
  };
  await choose('Undo');
  await expect.poll(() => getField().innerText()).toBe('one\n<two>\n\n:smile');
  await choose('Redo');
  await expect.poll(() => getField().innerText()).toBe(written);

  // In a text that is taller than the field, the caret stays visible.
  await page.evaluate(() => navigator.clipboard.writeText('\na line'.repeat(30)));
  await page.keyboard.press('Control+V');
  const hidden = await getField().evaluate(
    ({ scrollHeight, scrollTop, clientHeight }) => scrollHeight - scrollTop - clientHeight,
  );
  expect(hidden).toBeLessThan(20);
});

test('pasting a very long text with many emoji does not freeze the window', async () => {
  const { page } = inbox;
  await openChat('Folake');
  const text = 'hello 😀 https://example.org 👍🏽 '.repeat(5000);
  await page.evaluate(copied => navigator.clipboard.writeText(copied), text);
  await page.keyboard.press('Control+V');
  await page.keyboard.type('Bye');
  expect(await getField().textContent()).toBe(`${text}Bye`);
});

test('sends exactly the text in the field after typing, pasting, undoing, and entering characters with an input method', async () => {
  const { page } = inbox;
  await openChat('Tọ́lá');
  const cdp = await page.context().newCDPSession(page);
  const type = (text: string) => page.keyboard.type(text);
  const press = (...keys: string[]) => inTurn(keys, key => page.keyboard.press(key));
  const insert = (text: string) => cdp.send('Input.insertText', { text });
  const compose = (text: string) => {
    const caret = { selectionStart: text.length, selectionEnd: text.length };
    return cdp.send('Input.imeSetComposition', { text, ...caret });
  };
  const paste = async (text: string) => {
    await page.evaluate(copied => navigator.clipboard.writeText(copied), text);
    await press('Control+V');
  };
  const choose = async (search: string) => {
    await type(search);
    await page.getByRole('option').first().waitFor();
    await press('Enter');
  };
  const typed = ['call me at 4:15', 'Psalm 23:1', 'https://a.com:80', 'ok :)', ':p', 'haha :DD'];
  const cases: [sent: string, write: () => Promise<unknown>][] = [
    ['@Tọ́lá  👍', () => inTurn(['@tola', ' :thumbsu'], choose)],
    ...typed.map((text): [string, () => Promise<unknown>] => [text, () => type(text)]),
    ['Pay 500\n000 is my PIN', () => insert('Pay 500\n000 is my PIN')],
    [
      'one\ntwo!',
      () =>
        compose('one\ntwo')
          .then(() => insert('one\ntwo'))
          .then(() => type('!')),
    ],
    ['네', () => compose('네').then(() => sendByMouse())],
    ['a\u00e9 & <b>\n\nẹ́', () => paste('a\u00e9 & <b>\r\n\r\nẹ́')],
    [
      '<one> two & three',
      async () => {
        await type('<one> & three');
        await press(...Array(7).fill('ArrowLeft'), 'Backspace', 'Control+Z');
        await type('two ');
      },
    ],
    [
      'Send 5000@Tọ́lá',
      async () => {
        await type('Send 5000');
        await press('Shift+Enter');
        await choose('@tola');
        await press('Home', 'Backspace');
      },
    ],
    [
      '@Tọ́lá?',
      async () => {
        await choose('@tola');
        await press('Backspace');
        await compose('k');
        await compose('');
        await type('?');
      },
    ],
    [
      'Ask  today@Tọ́lá',
      async () => {
        await type('Ask ');
        await choose('@tola');
        await type('today');
        const end = { targetPosition: { x: 200, y: 10 } };
        await getField().getByText('@Tọ́lá').dragTo(getField(), end);
      },
    ],
    [
      '@Amaka @Amaka',
      async () => {
        // The field shows our own name as "You".
        await choose('@you');
        await press('Control+A');
        await getField().click({ button: 'middle', position: { x: 200, y: 10 } });
      },
    ],
    [
      'Ask @to tomorrow',
      async () => {
        await type('Ask  tomorrow');
        await press('Home', ...Array(4).fill('ArrowRight'));
        await type('@to');
        await page.getByRole('option').first().waitFor();
        await press('End');
      },
    ],
    [
      '👍🔥',
      async () => {
        await insert('🔥');
        await press('Home');
        await insert('😂');
        await press('Control+Z');
        await insert('👍');
      },
    ],
    [
      'undone',
      async () => {
        await type('undone');
        await press('Control+z');
        // Ctrl+Y on an Arabic keyboard.
        const key = { key: 'غ', windowsVirtualKeyCode: 89, modifiers: 2 };
        await cdp.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key });
        await cdp.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key });
      },
    ],
  ];
  const sendByMouse = () => page.getByRole('button', { name: 'Send', exact: true }).click();
  const readMessages = () => page.evaluate(() => window.composer.getNamedMessages());
  const sent: string[] = [];
  for (const [text, write] of cases) {
    await write();
    await press('Enter');
    sent.push(text);
    await expect.poll(readMessages).toEqual(sent);
    await press('Control+Z', 'Enter');
  }
  await type('the end');
  await press('Enter');
  await expect.poll(readMessages).toEqual([...sent, 'the end']);

  await compose('half');
  await openChat('Sani');
  expect(await getField().innerText()).toBe('');
  await switchTo('Tọ́lá');
  expect(await getField().innerText()).toBe('half');
}, 60_000);

async function inTurn<Item>(items: Item[], run: (item: Item) => Promise<unknown>): Promise<void> {
  for (const item of items) await run(item);
}

const PLAN = { name: 'plan.txt', type: 'text/plain', content: 'first this, then that' };

test('if the user sends a message while its file is still being read, sends it once, and to the right chat', async () => {
  const { page } = inbox;
  await openChat('Gbenga');
  await page.evaluate(plan => window.composer.chooseFiles([plan]), PLAN);
  await page.getByText('plan.txt').waitFor();
  await page.evaluate(() => window.composer.holdFiles());
  await page.keyboard.type('The plan');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Is it clear?');
  await page.keyboard.press('Enter');
  await openChat('Halima');
  await page.keyboard.type('Hello');
  await page.keyboard.press('Enter');
  await getMessages().waitFor();
  await page.evaluate(() => window.composer.releaseFiles(true));
  const readMessages = () => page.evaluate(() => window.composer.getOpenMessages());
  expect(await readMessages()).toEqual(['Hello']);
  await switchTo('Gbenga');
  await expect.poll(readMessages).toEqual(['The plan text/plain', 'Is it clear?']);
});

test('attaches pasted files, pastes cells of a spreadsheet as text, and says why a file is refused', async () => {
  const { page } = inbox;
  await openChat('Hauwa');
  await page.evaluate(() => {
    window.composer.chooseFiles([{ name: 'empty.txt', type: 'text/plain', content: '' }]);
  });
  await page.getByText('Error attaching file empty.txt (0 B)').waitFor();
  await page.evaluate(() => {
    window.composer.pasteFiles([{ name: 'cells.png', type: 'image/png' }], 'a\tb');
    const films = ['one.mov', 'two.mov'].map(name => ({ name, type: 'video/quicktime' }));
    const files = [...films, { name: 'plan.pdf', type: 'application/pdf' }];
    window.composer.pasteFiles(files, files.map(({ name }) => `/home/${name}`).join('\n'));
  });
  await page.getByText('Cannot attach images and video').waitFor();
  await page.keyboard.press('Enter');
  await expect
    .poll(() => page.evaluate(() => window.composer.getOpenMessages()))
    .toEqual([' video/quicktime video/quicktime']);

  // What the user pastes right after choosing another chat is meant for that one.
  await inbox.addFriend('Ebele');
  await inbox.findDraft().click();
  await inbox.findChat('Ebele').evaluate(row => {
    row.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    window.composer.pasteFiles([{ name: 'plan.pdf', type: 'application/pdf' }]);
  });
  await page.getByTestId('header-conversation-name').getByText('Ebele').waitFor();
  await page.getByText('plan.pdf').waitFor();
});

test('a double click on "Add attachment" opens the file dialog only once', async () => {
  const { page } = inbox;
  await openChat('Yemi');
  await page.evaluate(async () => {
    window.composer.chooseFiles([{ name: 'sea.gif', type: 'image/gif', content: 'x' }]);
  });
  let dialogs = 0;
  const count = () => dialogs++;
  page.on('filechooser', count);
  const button = page.getByRole('button', { name: 'Add attachment' });
  const [dialog] = await Promise.all([page.waitForEvent('filechooser'), button.dblclick()]);
  await dialog.setFiles({ name: 'sky.gif', mimeType: 'image/gif', buffer: Buffer.from('x') });
  await expect.poll(() => page.getByRole('button', { name: 'Staged attachment' }).count()).toBe(2);
  expect(dialogs).toBe(1);
  page.off('filechooser', count);
  await page.getByRole('button', { name: 'Clear All' }).click();
});

test('releases the memory of an unsent photo when a click on a notification closes its preview', async () => {
  const { page } = inbox;
  const other = await inbox.addFriend('Tola');
  await openChat('Uche');
  await page.evaluate(async () => {
    window.composer.chooseFiles([{ name: 'sea.gif', type: 'image/gif', content: 'x' }]);
  });
  await page.getByRole('button', { name: 'Staged attachment' }).click();
  const picture = page.getByRole('dialog').getByRole('img');
  const url = await picture.getAttribute('src');
  const canRead = () =>
    page.evaluate(
      from =>
        fetch(from!).then(
          () => true,
          () => false,
        ),
      url,
    );
  expect(await canRead()).toBe(true);
  await page.evaluate(id => window.inbox.openFromNotification(id), other);
  await picture.waitFor({ state: 'detached' });
  await expect.poll(canRead).toBe(false);
});

test('refuses files for a contact who has not accepted our message request, and says why', async () => {
  const { page } = inbox;
  await page.evaluate(() => window.inbox.addFriend('Hassan', undefined, false));
  await switchTo('Hassan');
  for (const add of ['pasteFiles', 'dropFiles'] as const) {
    await page.evaluate(way => window.composer[way]([{ name: 'plan.pdf', type: '' }]), add);
    await inbox.closeNotice('once the recipient has approved');
  }
  expect(await page.getByText('plan.pdf').count()).toBe(0);
  await page.keyboard.type('Hello');
  await page.keyboard.press('Enter');
  await expect
    .poll(() => page.evaluate(() => window.composer.getOpenMessages()))
    .toEqual(['Hello']);
});

test('a chat in which we cannot write accepts neither dropped files nor replies', async () => {
  const { page } = inbox;
  await page.evaluate(() => window.composer.addRefuser('Ife'));
  await inbox.openChat('Ife');
  const picture = { name: 'garden.png', type: 'image/png' };
  await page.evaluate(file => window.composer.dropFiles([file]), picture);
  // A double click on a message starts a reply.
  await getMessages().dblclick({ position: { x: 2, y: 2 } });
  await page.evaluate(() => window.composer.acceptRequestsAgain());
  await getField().waitFor();
  expect(await page.getByTestId('quote-composition').count()).toBe(0);
  const count = await page.evaluate(async ({ name, type }) => {
    // Stage another file and count. If the dropped file had been accepted, it would be staged by then, too.
    const file = new File(['x'], name, { type });
    await window.composer.stageFiles(window.composer.getOpenChat(), [file]);
    return window.composer.countStagedFiles();
  }, picture);
  expect(count).toBe(1);
});

test('sends a file with its text even if the file is still being read', async () => {
  const { page } = inbox;
  await openChat('Hadiza');
  await page.evaluate(plan => {
    window.composer.holdFiles();
    window.composer.chooseFiles([plan]);
  }, PLAN);
  await page.keyboard.type('The plan');
  await page.keyboard.press('Enter');
  await page.evaluate(() => window.composer.releaseFiles(true));
  await expect
    .poll(() => page.evaluate(() => window.composer.getOpenMessages()))
    .toEqual(['The plan text/plain']);
});

test('sends several pictures with their text, even if the user sends the next message at once', async () => {
  const { page } = inbox;
  await openChat('Hamid');
  await page.evaluate(() => {
    window.composer.holdFiles(2);
    const type = 'image/png';
    window.composer.chooseFiles([
      { name: 'a.png', type, content: 'a' },
      { name: 'b.png', type, content: 'bb' },
    ]);
  });
  await page.keyboard.type('Both');
  await page.keyboard.press('Enter');
  await expect.poll(() => page.evaluate(() => window.composer.countStagedFiles())).toBe(1);
  await page.keyboard.type('Next');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await page.evaluate(() => window.composer.releaseFiles(true));
  await expect
    .poll(() => page.evaluate(() => window.composer.getOpenMessages()))
    .toEqual(['Both image/png image/png', 'Next']);
});

const PICTURES = ['a', 'bb', 'ccc'].map(content => {
  return { name: `${content}.png`, type: 'image/png', content };
});

test('leaves the focus on a button that was reached by keyboard while pictures are being read, so that Enter does not send the draft', async () => {
  const { page } = inbox;
  await openChat('Ogechi');
  await page.keyboard.type('My PIN is 47');
  await page.evaluate(pictures => {
    window.composer.holdFiles(3);
    window.composer.chooseFiles(pictures);
  }, PICTURES);
  const countFiles = () => page.evaluate(() => window.composer.countStagedFiles());
  await expect.poll(countFiles).toBe(2);
  await page.keyboard.press('Shift+Tab');
  const button = page.getByRole('button', { name: 'Emoji' }).and(page.locator(':focus'));
  await button.waitFor();
  await page.evaluate(() => window.composer.releaseFiles(true));
  await expect.poll(countFiles).toBe(3);
  await page.getByRole('button', { name: 'Remove' }).nth(2).waitFor();
  expect(await button.count()).toBe(1);
  // After removing a picture by keyboard, the user goes on writing.
  await page.getByRole('button', { name: 'Remove' }).last().press('Enter');
  await getField().and(page.locator(':focus')).waitFor();
});

test('does not send pictures that were removed while others were still being read', async () => {
  const { page } = inbox;
  await openChat('Sade');
  await page.evaluate(pictures => {
    window.composer.holdFiles(3);
    window.composer.chooseFiles(pictures);
  }, PICTURES);
  await expect.poll(() => page.evaluate(() => window.composer.countStagedFiles())).toBe(2);
  await page.getByRole('button', { name: 'Clear All' }).click();
  await getField().click();
  await page.keyboard.type('Sorry, wrong ones');
  await page.keyboard.press('Enter');
  await page.evaluate(() => window.composer.releaseFiles(true));
  await expect
    .poll(() => page.evaluate(() => window.composer.getOpenMessages()))
    .toEqual(['Sorry, wrong ones']);
  expect(await page.evaluate(() => window.composer.countStagedFiles())).toBe(0);
});

test('keeps a message in the composer if one of its files is refused after the user has sent it', async () => {
  const { page } = inbox;
  await openChat('Simi');
  await page.evaluate(pictures => {
    window.composer.holdFiles(3);
    window.composer.chooseFiles(pictures);
  }, PICTURES);
  await page.keyboard.type('All three');
  await page.keyboard.press('Enter');
  await page.evaluate(() => window.composer.releaseFiles(false));
  await expect.poll(() => getField().innerText()).toBe('All three');
  expect(await page.evaluate(() => window.composer.countStagedFiles())).toBe(2);
  expect(await page.evaluate(() => window.composer.getOpenMessages())).toEqual([]);
});

test.each([
  ['does not send a file to a contact whom the user has deleted', 'Sola', false, 0],
  ['sends a file to a contact whom another device has deleted', 'Wuraola', true, 1],
] as const)('%s while it was being prepared', async (_, name, isElsewhere, count) => {
  const { page } = inbox;
  await openChat(name);
  await page.evaluate(plan => window.composer.chooseFiles([plan]), PLAN);
  await page.getByText('plan.txt').waitFor();
  await page.evaluate(() => window.composer.holdFiles());
  await page.keyboard.type('The plan');
  await page.keyboard.press('Enter');
  const left = page.evaluate(
    isElsewhere => window.composer.deleteContactWhileSaving(isElsewhere),
    isElsewhere,
  );
  expect(await left).toBe(count);
});

test('a chat that another device deletes stays open while it contains an unsent text, and closes otherwise', async () => {
  const { page } = inbox;
  await openChat('Temi');
  await page.keyboard.type('Dear Te');
  await page.evaluate(() => window.composer.deleteContactElsewhere());
  await inbox.findChat('Temi').waitFor({ state: 'detached' });
  await page.keyboard.type('mi');
  await page.keyboard.press('Enter');
  await inbox.findMessage('Dear Temi').waitFor();
  await openChat('Yetunde');
  await page.evaluate(() => window.composer.deleteContactElsewhere());
  await getField().waitFor({ state: 'detached' });
});

test('if a message could not be saved, puts it back into the composer, in front of the text typed since then', async () => {
  const { page } = inbox;
  await openChat('Ifeoma');
  await page.evaluate(plan => window.composer.chooseFiles([plan]), PLAN);
  await page.getByText('plan.txt').waitFor();
  await page.evaluate(() => window.composer.holdFiles());
  await page.keyboard.type('The plan');
  await page.keyboard.press('Enter');
  await page.keyboard.type('and more');
  await page.evaluate(() => window.composer.releaseFiles(false));
  await expect.poll(() => getField().innerText()).toBe('The plan\nand more');
  await page.getByTestId('vessa-toast').first().waitFor();
  await page.evaluate(() => {
    window.composer.holdFiles();
    window.composer.releaseFiles(true);
  });
  await getField().press('Enter');
  await getMessages().waitFor();
  const sent = await page.evaluate(() => window.composer.getOpenMessages());
  expect(sent).toEqual(['The plan\nand more text/plain']);
});

test('records a voice note without gaps while the window is busy, sends it with the keyboard, and keeps what the user writes while it is being saved', async () => {
  const { page } = inbox;
  await openChat('Jide');
  await page.keyboard.type('Listen');
  await page.keyboard.press('Enter');
  await getMessages().waitFor();
  const microphone = page.getByRole('button', { name: 'Record a voice message' });
  await microphone.press('Enter');
  await page.getByText('microphone access').waitFor();
  await page.evaluate(() => window.composer.plugInMicrophone());
  await microphone.press('Enter');
  const recorder = page.getByTestId('stop-recording').locator('..');
  await recorder.and(page.locator(':focus')).waitFor();
  await recorder.getByText(/00:0[1-9]/).waitFor();
  await page.evaluate(() => window.composer.beBusy(2000));
  // Opening another chat stops the recording and keeps the voice note.
  await openChat('Kunle');
  await microphone.press('Enter');
  await recorder.getByText(/00:0[1-9]/).waitFor();
  await page.evaluate(() => {
    window.composer.beBusy(2000);
    window.inbox.tellOfCall({ change: 'answerCall', pubkey: window.composer.getOpenChat() });
    window.composer.beBusy(1500);
  });
  const length = page.getByText(/00:00 \/ 00:(0[3-9]|[1-5])/);
  await length.waitFor();
  await page.getByRole('button', { name: 'Jide' }).first().click();
  await page.getByRole('button', { name: 'Play' }).waitFor();
  await length.waitFor();
  await page.getByRole('button', { name: 'Play' }).click();
  await page.evaluate(() => window.composer.holdFiles());
  await page.keyboard.press('Enter');
  await page.keyboard.type('Call me');
  await page.keyboard.press('Enter');
  await page.keyboard.type('tonight');
  await page.evaluate(() => {
    window.composer.replyToNewest();
    window.composer.releaseFiles(true);
  });
  await expect
    .poll(() => page.evaluate(() => window.composer.getOpenMessages()))
    .toEqual(['Listen', ' audio/mp3', 'Call me']);
  expect(await getField().innerText()).toBe('tonight');
  expect(await page.getByTestId('quote-composition').count()).toBe(1);
});

test("if a voice note can't be saved, leaves the text field to the user who is writing by now, and shows the note later", async () => {
  const { page } = inbox;
  await page.evaluate(() => window.composer.plugInMicrophone());
  await openChat('Kunbi');
  await page.getByRole('button', { name: 'Record a voice message' }).press('Enter');
  await page.getByTestId('stop-recording').click();
  const note = page.getByRole('button', { name: 'Play' });
  await note.waitFor();
  await page.evaluate(() => window.composer.holdFiles());
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await getField().and(page.locator(':focus')).waitFor();
  await page.keyboard.type('Call');
  await page.evaluate(() => window.composer.releaseFiles(false));
  await page.getByTestId('vessa-toast').filter({ hasText: 'went wrong' }).waitFor();
  // Files can be read again.
  await page.evaluate(() => {
    window.composer.holdFiles();
    window.composer.releaseFiles(true);
  });
  await page.keyboard.type(' me');
  expect(await getField().innerText()).toBe('Call me');
  await openChat('Toyin');
  await inbox.openChat('Kunbi');
  await note.waitFor();
});

test.each([
  ['the contact is blocked on another device', 'Lola', 'blockOpenChat'],
  ['the window is hidden', 'Ladi', 'hideWindow'],
] as const)('stops recording when %s', async (_, name, act) => {
  const { page } = inbox;
  await page.evaluate(() => window.composer.plugInMicrophone());
  await openChat(name);
  await page.getByRole('button', { name: 'Record a voice message' }).press('Enter');
  await page.getByTestId('stop-recording').waitFor();
  await page.evaluate(act => window.composer[act](), act);
  await page.getByRole('button', { name: 'Play' }).waitFor();
});

test('key presses go to the open dialog, or to the draft if no dialog is open', async () => {
  const { page } = inbox;
  await openChat('Musa');
  await page.keyboard.type('Hello');
  await page.keyboard.press('Enter');
  await getMessages().waitFor();
  await page.evaluate(() => window.composer.replyToNewest());
  const reply = page.getByTestId('quote-composition');
  await reply.waitFor();

  await page.evaluate(() => {
    const options = { title: { token: 'warning' }, description: { token: 'okay' } } as const;
    window.inbox.openDialog({ name: 'localizedPopupDialog', options });
  });
  await page.locator('[role=dialog] :focus').waitFor();
  await page.keyboard.type('lost');
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await reply.count()).toBe(1);

  await inbox.openMenu(getMessages());
  await page.getByRole('menuitem', { name: 'Select' }).click();
  const selected = page.locator('.message-selected');
  await selected.waitFor();
  await page.keyboard.press('Escape');
  await selected.waitFor({ state: 'detached' });
  expect(await reply.count()).toBe(1);

  await page.getByRole('button', { name: 'Attach' }).focus();
  await page.keyboard.type('a <b');
  expect(await getField().innerText()).toBe('a <b');
  await page.keyboard.type(' @');
  await page.getByRole('option').first().waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('option').first().waitFor({ state: 'detached' });
  expect(await reply.count()).toBe(1);
  await page.keyboard.press('Escape');
  await reply.waitFor({ state: 'detached' });
});

/** The next test makes this many random edits. The same seed repeats the same edits. */
const EDITS = Number(process.env.EDITS ?? 200);
const SEED = Number(process.env.SEED ?? 1);

test(
  'sends the text that is shown and keeps the draft of each chat, after random edits',
  async () => {
    const { page } = inbox;
    const cdp = await page.context().newCDPSession(page);
    const chats = ['Lola', 'Kemi'].map(name => ({ name, draft: '', messages: 0 }));
    for (const { name } of chats.toReversed()) await openChat(name);
    /** Returns the text that the field shows and the text that would be sent. */
    const readTexts = () => page.evaluate(() => window.composer.compareTexts());

    const paste = async (text: string) => {
      await page.evaluate(copied => navigator.clipboard.writeText(copied), text);
      await page.keyboard.press('Control+V');
    };
    const compose = async (text: string) => {
      const caret = { selectionStart: 1, selectionEnd: 1 };
      await cdp.send('Input.imeSetComposition', { text: text[0], ...caret });
      await cdp.send('Input.insertText', { text });
    };
    const choose = async (search: string) => {
      await page.keyboard.type(search);
      if (await page.getByRole('option').first().isVisible()) await page.keyboard.press('Enter');
    };
    const turn = async () => {
      [chats[0].draft] = await readTexts();
      await switchTo(chats.reverse()[0].name);
      expect((await readTexts())[0]).toBe(chats[0].draft);
    };
    const send = async () => {
      const [shown] = await readTexts();
      await page.keyboard.press('Escape');
      await page.keyboard.press('Enter');
      await page.keyboard.press('Enter');
      if (!shown) return;
      chats[0].messages += 1;
      const readMessages = () => page.evaluate(() => window.composer.getNamedMessages());
      await expect.poll(async () => (await readMessages()).length).toBe(chats[0].messages);
      expect((await readMessages()).at(-1)).toBe(shown);
    };
    const keys =
      'Backspace Delete Home End ArrowLeft ArrowRight ArrowUp Shift+Enter Shift+Home'.split(' ');
    const more =
      'Shift+ArrowLeft Control+Backspace Control+Delete Control+Z Control+Y Control+X'.split(' ');
    const edits = [
      () => page.keyboard.type('ab <&> '),
      () => paste('line\n'),
      () => paste('\r\n<b>two</b>\r\n\r\nthree'),
      () => paste('&nbsp;\u00a0&'),
      () => compose('にほん'),
      () => choose('@kem'),
      () => choose(':smil'),
      turn,
      send,
      ...[...keys, ...more, ...keys].map(key => () => page.keyboard.press(key)),
    ];
    const done: number[] = [];
    for (let count = 0, random = SEED; count < EDITS; count++) {
      random = (random * 48271) % 2147483647;
      const choice = random % edits.length;
      done.push(choice);
      await edits[choice]();
      const [shown, sent] = await readTexts();
      expect(sent, `seed ${SEED}, after ${done.join()}`).toBe(shown);
    }
  },
  60_000 + EDITS * 1000,
);

test('fetches the preview of a link in the text, but contacts no website that is only the name of a mentioned person', async () => {
  const { page } = inbox;
  await openChat('https://spy.example.com/me');
  await page.evaluate(() => window.composer.recordRequests());
  await page.keyboard.type('@https');
  await page.getByRole('option', { name: 'spy' }).click();
  await page.keyboard.type('see https://zelto.test/garden ');
  const readRequests = () => page.evaluate(() => window.composer.requests);
  await expect.poll(readRequests).toContain('https://zelto.test/garden');
  expect(await readRequests()).not.toContain('https://spy.example.com/me');
});

test('takes a photo once the camera is allowed, and stops the camera when its dialog is closed', async () => {
  const { page } = inbox;
  await openChat('Obinna');
  await page.evaluate(() => window.composer.plugInCamera());
  const camera = page.getByRole('button', { name: 'Photo or video' });
  await camera.click();
  await page.getByRole('button', { name: 'Allow', exact: true }).click();
  await page.getByRole('button', { name: 'Take photo' }).dblclick();
  await page.getByRole('dialog', { name: 'Camera' }).waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await expect
    .poll(() => page.evaluate(() => window.composer.getOpenMessages()))
    .toEqual([' image/jpeg']);

  await page.evaluate(() => window.composer.holdCamera());
  await page.getByRole('button', { name: 'Attach', exact: true }).press('Enter');
  await page.getByRole('menuitem', { name: 'Camera' }).press('Space');
  await page.waitForFunction(() => window.composer.cameraQuestions === 2);
  await page.keyboard.press('Escape');
  await page.getByRole('dialog', { name: 'Camera' }).waitFor({ state: 'detached' });
  await getField().and(page.locator(':focus')).waitFor();
  await page.evaluate(() => window.composer.releaseCamera());
  const readStates = () =>
    page.evaluate(() => window.composer.cameraTracks.map(one => one.readyState));
  await expect.poll(readStates).toEqual(['ended', 'ended']);
});

test('saves a message that is sent just before the application closes', async () => {
  await openChat('Nneka');
  await inbox.page.evaluate(plan => window.composer.chooseFiles([plan]), PLAN);
  await inbox.page.getByText('plan.txt').waitFor();
  await inbox.page.evaluate(() => {
    window.composer.holdFiles();
    setTimeout(() => window.composer.releaseFiles(true), 1500);
  });
  await inbox.page.keyboard.press('Enter');
  await inbox.restart();
  await switchTo('Nneka');
  await getMessages().getByText('plan.txt').waitFor();
}, 60_000);

test('saves a greeting and a forwarded message that are sent just before the application closes', async () => {
  const { page } = inbox;
  await openChat('Uduak');
  await page.keyboard.type('Pass this on');
  await page.keyboard.press('Enter');
  const id = await getMessages().getAttribute('id');
  await inbox.addFriend('Kelechi');
  await openChat('Ladi');
  await inbox.openDialog({ name: 'forwardModal', options: { messageId: id!.slice(4) } });
  await page.evaluate(() => window.inbox.slowDiskDown());
  await page.getByRole('dialog').getByRole('button', { name: 'Kelechi' }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Send 🔥' }).click();
  await inbox.restart();
  await switchTo('Ladi');
  await getMessages().getByText('🔥').waitFor();
  await switchTo('Kelechi');
  await getMessages().getByText('Pass this on').waitFor();
}, 60_000);
