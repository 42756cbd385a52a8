/** Tests communities in the window, with a community server of the local network. */

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Network, startNetwork } from '../devnet/network';
import { drawHugePicture } from '../devnet/servers/communities/pictures';
import { type Device, endDevices, startDevice } from '../ts/mains/testing/start_device';
import { signPost } from '../ts/messaging/communities/testing/sign_post';
import { hostileMessages } from '../ts/messaging/testing/hostile_messages';
import { type Inbox, startInbox } from './inbox';

type Nameless = { nameless: string[] };

vi.setConfig({ testTimeout: 60_000, hookTimeout: 120_000 });

let network: Network;
let inbox: Inbox;
let ben: Device;
let lounge: string;

beforeAll(async () => {
  network = await startNetwork();
  // The network has to run first, because both the window and Ben's device are started with its
  // details.
  const { deployment, communities } = network;
  [inbox, ben] = await Promise.all([
    startInbox({ config: { deployment } }),
    startDevice(network, 2),
  ]);
  lounge = `https://${deployment.TOLVAN_DOMAIN}/lounge`;
  // Ben joins and posts before any test runs, so the first test finds a message that is older than
  // our own joining.
  await ben.do('joinCommunity', `${lounge}?public_key=${communities.key}`);
  await ben.do('writePost', lounge, 'Who is there?');
});
afterAll(async () => {
  // The clients end before the network they talk to. The inbox is undefined if the setup failed
  // early, hence the optional call.
  await Promise.all([inbox?.stop(), endDevices([ben])]);
  await network.stop();
});

/** Collects texts in the page that show the room's address or "Unknown" instead of its name. */
const watchForNameless = (page: Page) =>
  page.evaluate(() => {
    const nameless: string[] = [];
    // The array is kept on the window, so a later call of evaluate can read what the observer has
    // collected since.
    Object.assign(window, { nameless });
    new MutationObserver(records => {
      for (const { target } of records) {
        nameless.push(...(target.textContent?.match(/\(http\S+|in Unknown/g) ?? []));
      }
    }).observe(document.body, { subtree: true, childList: true, characterData: true });
  });

/**
 * Fetches new posts first, because the lookup shows only what Ben's device already has. Gives
 * undefined as long as the device doesn't know the room.
 */
const readAsBen = async () => {
  await ben.do('pollCommunities');
  return (await ben.do('lookAtRoom', lounge))?.posts;
};

test('joins a room from the list and shows its earlier messages', async () => {
  const { page } = inbox;
  await page.getByRole('button', { name: 'New chat' }).click();
  await page.getByText('Join Community').click();
  // Has to start before the click that joins the room, or names shown in the first moments would
  // be missed.
  await watchForNameless(page);
  await page.getByRole('button', { name: 'Lounge' }).click();
  const post = page.getByText('Who is there?').last();
  await post.waitFor();
  await page.getByRole('textbox', { name: 'Message', exact: true }).fill('I am');
  await page.keyboard.press('Enter');
  // Ben's own post carries its status, "sent", while ours is listed as bare text.
  await expect.poll(readAsBen).toEqual(['Who is there?, sent', 'I am']);
  await ben.do('react', lounge, 'I am', '🎉');
  await page.getByText('🎉').first().waitFor();
  expect(await page.evaluate(() => (window as unknown as Nameless).nameless)).toEqual([]);
});

test('when a member of a community accepts our message request, the open chat is replaced by the chat with their account, which gets the draft', async () => {
  const { page } = inbox;
  const us = await page.evaluate(() => window.inbox.ourId());
  await ben.do('rename', 'Ben');
  await ben.do('acceptLetters');
  await ben.do('writePost', lounge, 'Write to me');
  await page.getByText('Write to me').last().waitFor();
  const field = page.getByRole('textbox', { name: 'Message', exact: true });
  // The suggestion appears only once the window knows Ben's new name. The field is emptied again
  // afterwards, since this text is not meant to be sent.
  await field.pressSequentially('@Be');
  await page.getByRole('option', { name: 'Ben' }).waitFor();
  await field.fill('');
  await page.getByRole('button', { name: /^Ben/ }).last().click();
  await page.getByTestId('new-vessa-conversation').click();
  await page.getByText('once the recipient has approved').waitFor();
  await field.fill('Hello');
  await page.keyboard.press('Enter');
  // Hides the outer function of the same name, and reads the private chat with us instead of the
  // room. It polls the communities as well as Ben's own messages, so the text is found whichever
  // way it arrives.
  const readAsBen = async () => {
    await ben.do('pollCommunities');
    await ben.do('poll');
    return (await ben.do('readChat', us)).map(({ text }) => text);
  };
  await expect.poll(readAsBen).toEqual(['Hello']);
  await field.pressSequentially('I wanted to ?');
  await page.keyboard.press('ArrowLeft');
  await ben.do('accept', us);
  await page.getByText('Your message request has been accepted').last().waitFor();
  await page.keyboard.type('ask');
  await page.keyboard.press('Enter');
  await expect.poll(readAsBen).toEqual(['Hello', 'I wanted to ask?']);
  // Returns to the room, because the next test expects it to be open.
  await page.getByRole('button', { name: 'Lounge' }).first().click();
  await page.getByText('Write to me').last().waitFor();
});

test('the window stays usable with a hostile server and hostile members', async () => {
  const { page } = inbox;
  const { rooms } = network.communities;
  const words = 'W'.repeat(100_000);
  const image = rooms.addFile('lounge', drawHugePicture(23_000));
  rooms.change('lounge', { name: words, description: words, image });
  for (const [index, { dataMessage }] of hostileMessages.entries()) {
    // Spaces the posts one second apart, so that each has its own time: the third is dated two
    // seconds after the first, apart from the time the loop takes.
    const sigTimestamp = Date.now() + index * 1000;
    const signed = signPost({ id: index, dataMessage: dataMessage ?? {}, sigTimestamp });
    // The server stores the sender and the signature under other names than the signed post uses,
    // so these two are renamed and the rest is passed on as it is.
    const { vessa_id: sender, signature: sign, ...post } = signed;
    rooms.addPost('lounge', { sender, sign, ...post });
  }
  // An ordinary post follows the hostile ones. Once it appears, the window has got past them.
  await ben.do('writePost', lounge, 'Never mind');
  await page.getByText('Never mind').last().waitFor();
  await page.getByRole('textbox', { name: 'Message', exact: true }).fill('Still here');
  await page.keyboard.press('Enter');
  await expect.poll(readAsBen).toContain('Still here');
  await page.getByTestId('header-conversation-name').click();
  await page.getByRole('button', { name: 'Leave Community' }).click();
  // Only checks that the dialog opens and can be used despite the huge room name. Cancelling keeps
  // us in the room.
  await page.getByText('Are you sure you want to leave').waitFor();
  await page.getByTestId('vessa-confirm-cancel-button').click();
});
