/** Measures typing into a long text in the composer, and sending many photos. */
import type { Page } from 'playwright-core';
import type {} from '../ts/screens/conversation/composer/testing/composer_page';
import type { Row } from './row';
import { withInbox } from './with_inbox';

const PAGE = 'ts/screens/conversation/composer/testing/composer_page.ts';

export async function benchComposer(): Promise<Row[]> {
  return withInbox({ module: PAGE }, async inbox => {
    await inbox.page.evaluate(() => window.inbox.addFriend('Bisi'));
    await inbox.page.getByRole('button', { name: 'Bisi' }).click();
    // Wait until the text field of the opened chat has the focus, because the measurements need a
    // composer that is ready for input.
    await inbox.page.getByRole('textbox').and(inbox.page.locator(':focus')).waitFor();
    return [await benchKey(inbox.page), await benchPhotos(inbox.page)];
  });
}

async function benchKey(page: Page): Promise<Row> {
  const [ours, bare] = await page.evaluate(async () => {
    // The 19 characters, repeated 264 times, make a text of 5016.
    const text = 'Some words & more. '.repeat(264);
    const measure = async (field: HTMLElement) => {
      field.focus();
      document.execCommand('insertText', false, text);
      const times: number[] = [];
      for (let key = 0; key < 100; key++) {
        const start = performance.now();
        document.execCommand('insertText', false, 'a');
        // Wait until React has updated the page, which it does after the event.
        await Promise.resolve();
        // Reading the size forces the browser to lay out the page now, so the layout counts as
        // part of the key's time.
        field.getBoundingClientRect();
        times.push(performance.now() - start);
        // Let the browser reach its next frame between two keys, outside of the measured time.
        await new Promise(requestAnimationFrame);
      }
      // This is the upper median of the 100 times, which a few slow keys hardly shift.
      return times.sort((a, b) => a - b)[50];
    };
    const ours = document.querySelector<HTMLElement>('[role=textbox]')!;
    // The bare field takes over the composer's class and stands right after it, so that both are
    // styled alike.
    const bare = document.createElement('div');
    bare.className = ours.className;
    bare.contentEditable = 'plaintext-only';
    ours.after(bare);
    const result = [await measure(ours), await measure(bare)];
    bare.remove();
    // Empty the composer again, because the photos are sent from the same chat and the text would
    // go with them.
    ours.focus();
    document.execCommand('selectAll');
    document.execCommand('delete');
    return result;
  });
  return {
    what: 'type a character into a text of 5,000, until it is laid out',
    ours: `${ours.toFixed(2)} ms`,
    beside: `${bare.toFixed(2)} ms (in a bare field)`,
    ratio: ours / bare,
    aim: 10,
  };
}

async function benchPhotos(page: Page): Promise<Row> {
  const [ours, oneByOne] = await page.evaluate(async () => {
    const photos = await window.composer.takePhotos(20);
    await window.composer.stageFiles(window.composer.getOpenChat(), photos);
    const start = performance.now();
    document.querySelector<HTMLElement>('[data-testid=send-message-button]')!.click();
    // This works only if the chat has no messages yet, otherwise the loop would end at once.
    // Looking every 5 ms can make the time slightly too long.
    while (window.composer.getOpenMessages().length === 0) {
      await new Promise(resolve => setTimeout(resolve, 5));
    }
    const saved = performance.now();
    // The baseline starts after the message has appeared, and handles the same 20 photos.
    await window.composer.storeOneByOne(photos);
    return [saved - start, performance.now() - saved];
  });
  return {
    what: 'send 20 photos, from Enter until their message is saved',
    ours: `${Math.round(ours)} ms`,
    beside: `${Math.round(oneByOne)} ms (scaled and stored one by one)`,
    ratio: ours / oneByOne,
    aim: 1,
  };
}
