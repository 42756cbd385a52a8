/** Tests communities with several messengers and a real community server. */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type Network, startNetwork } from '../../devnet/network';
import { DURATION } from '../util/constants';
import { type Device, endDevices, startDevice } from './testing/start_device';

// Starting one more messenger takes 15 s on a busy machine.
vi.setConfig({ testTimeout: 90_000 });

const ROUNDS = Number(process.env.COMMUNITY_ROUNDS ?? 3);
const PATIENCE = { timeout: 60_000 };

let network: Network;
let devices: Device[];
let lounge: string;
let kitchen: string;

beforeAll(async () => {
  network = await startNetwork();
  devices = await Promise.all([1, 2, 3].map(number => startDevice(network, number)));
  const { url, key } = network.communities;
  [lounge, kitchen] = ['lounge', 'kitchen'].map(
    room => `${url.replace('http:', 'https:')}/${room}`,
  );
  for (const device of devices) {
    for (const room of ['lounge', 'kitchen']) {
      expect(await device.do('joinCommunity', `${url}/${room}?public_key=${key}`)).toBe(true);
    }
  }
});
afterEach(() => network.faults.clear());
afterAll(async () => {
  await endDevices(devices);
  await network.stop();
});

async function see(device: Device, room: string): Promise<string[] | undefined> {
  await device.do('pollCommunities');
  return (await device.do('lookAtRoom', room))?.posts;
}

test('members of a room receive posts and reactions, and a reaction that the server did not store disappears again', async () => {
  const [ada, ben] = devices;
  await ada.do('writePost', lounge, 'Hello');
  await expect.poll(() => see(ben, lounge)).toEqual(['Hello']);
  await ben.do('react', lounge, 'Hello', '#️⃣');
  await ben.do('writePost', lounge, 'Hi');
  await expect.poll(() => see(ada, lounge)).toEqual(['Hello, sent, #️⃣1', 'Hi']);
  await expect.poll(() => see(ben, lounge)).toEqual(['Hello, #️⃣1', 'Hi, sent']);

  // A reaction that the server refuses is removed from the screen.
  const on = `PUT /room/lounge/reaction/1/${encodeURIComponent('👎')}`;
  network.faults.add({ on, status: 403 });
  await ben.do('react', lounge, 'Hello', '👎');
  await expect.poll(() => network.requests.filter(({ what }) => what === on)).toHaveLength(3);
  await expect.poll(() => see(ben, lounge)).toEqual(['Hello, #️⃣1', 'Hi, sent']);

  // Reactions show at once even if the server hangs. Those that never reached it are removed after a restart.
  network.faults.clear();
  const onOther = `PUT /room/lounge/reaction/2/${encodeURIComponent('🎉')}`;
  for (const hanging of [on, onOther]) network.faults.add({ on: hanging, hang: true });
  await ben.do('react', lounge, 'Hello', '👎');
  await ben.do('react', lounge, 'Hi', '🎉');
  await expect
    .poll(() => ben.do('lookAtRoom', lounge))
    .toMatchObject({
      posts: ['Hello, #️⃣1, 👎1', 'Hi, sent, 🎉1'],
    });
  await ben.kill();
  devices[1] = await startDevice(network, 2, ben.folder);
  await devices[1].do('startCommunities');
  await expect.poll(() => see(devices[1], lounge)).toEqual(['Hello, #️⃣1', 'Hi, sent']);

  // A reaction that has reached the server is kept after a restart, although the answer got lost.
  network.faults.clear();
  network.faults.add({ on, loseAnswer: true });
  await devices[1].do('react', lounge, 'Hello', '👎');
  await expect.poll(() => see(ada, lounge)).toEqual(['Hello, sent, #️⃣1, 👎1', 'Hi']);
  const seen = ['Hello, #️⃣1, 👎1', 'Hi, sent'];
  for (const _ of [1, 2]) expect(await see(devices[1], lounge)).toEqual(seen);
  await devices[1].kill();
  devices[1] = await startDevice(network, 2, ben.folder);
  await devices[1].do('startCommunities');
  await expect.poll(() => see(devices[1], lounge)).toEqual(seen);
});

test('members keep posting after the server has switched to blinded ids', async () => {
  const [ada, ben] = devices;
  const server = network.plainCommunities;
  const plain = `${server.url}/lounge`;
  for (const device of [ada, ben]) {
    await device.do('joinCommunity', `${plain}?public_key=${server.key}`);
  }
  await ada.do('writePost', plain, 'By my name');
  await expect.poll(() => see(ben, plain)).toEqual(['By my name']);
  server.capabilities = ['blind', 'tolvan'];
  // Poll twice: the first poll may have begun before the change.
  for (const _ of [1, 2]) await see(ada, plain);
  await ada.do('writePost', plain, 'By another');
  await expect.poll(() => see(ben, plain)).toEqual(['By my name', 'By another']);
  await expect.poll(() => see(ada, plain)).toEqual(['By my name, sent', 'By another, sent']);
  const [{ vessa_id: blinded }, { vessa_id: named }] = server.rooms.recentPosts('lounge');
  expect([blinded, named]).toEqual([expect.stringMatching(/^15/), await ada.do('getAccountId')]);

  // Members keep their blinded ids. Otherwise the server could find out who they are.
  server.capabilities = ['tolvan'];
  for (const _ of [1, 2]) await see(ada, plain);
  await ada.do('writePost', plain, 'Still unknown');
  await expect.poll(() => see(ben, plain)).toContain('Still unknown');
  expect(server.rooms.recentPosts('lounge')[0].vessa_id).toBe(blinded);
});

test('members exchange direct messages, and post files', async () => {
  const [ada, ben] = devices;
  const [adaId, benId] = await Promise.all([ada, ben].map(device => device.do('getAccountId')));
  for (const device of devices) await device.do('acceptLetters');
  await ada.do('writePost', kitchen, 'Who is hungry?');
  await expect.poll(() => see(ben, kitchen)).toEqual(['Who is hungry?']);
  const [{ vessa_id: author }] = network.communities.rooms.recentPosts('kitchen');
  // The direct message is stored, but Ben's application gets no answer.
  network.faults.add({ on: `POST /inbox/${author}`, loseAnswer: true, times: 1 });
  await ben.do('writeToAuthor', kitchen, 'Who is hungry?', 'I am');
  const read = async (device: Device, chat: string) => {
    await device.do('pollCommunities');
    return (await device.do('readChat', chat)).map(({ text, status }) => [text, status]);
  };
  await expect.poll(() => read(ada, benId)).toEqual([['I am', undefined]]);
  await expect.poll(() => read(ben, author)).toEqual([['I am', 'sent']]);
  expect((await ben.do('look', adaId))?.messages ?? []).toEqual([]);
  // Once Ada has accepted, the chat moves from her blinded id to her account.
  await ada.do('accept', benId);
  await expect
    .poll(async () => {
      await ben.do('poll');
      const chats = await Promise.all([adaId, author].map(id => ben.do('look', id)));
      return chats.map(chat => chat?.messages.includes('I am'));
    })
    .toEqual([true, false]);

  await ada.do('sendFile', kitchen, 'menu.txt', 'Rice');
  await expect.poll(() => see(ben, kitchen)).toEqual(['Who is hungry?', 'menu.txt, menu.txt here']);

  // Ben's device receives posts even while its own upload hangs.
  network.faults.add({ on: 'POST /room/kitchen/file', hang: true, times: 1 });
  await ben.do('sendFile', kitchen, 'photo.txt', 'A plate');
  await ada.do('writePost', kitchen, 'Come in');
  await expect.poll(() => see(ben, kitchen)).toContain('Come in');
});

test('a room that was left and joined again during a slow poll shows all of its earlier posts', async () => {
  const [ada, ben] = devices;
  const { url, key, rooms } = network.communities;
  rooms.add('garden', 'Garden', '');
  const garden = lounge.replace('lounge', 'garden');
  const join = (device: Device) => device.do('joinCommunity', `${url}/garden?public_key=${key}`);
  for (const device of [ada, ben]) await join(device);
  await ada.do('writePost', garden, 'Early');
  await expect.poll(() => see(ben, garden)).toEqual(['Early']);
  await ada.do('writePost', garden, 'Late');
  await expect.poll(() => rooms.recentPosts('garden')).toHaveLength(2);
  let isPolling = false;
  const when = () => {
    isPolling = true;
    return true;
  };
  network.faults.add({ on: 'POST /batch', when, delayMs: 3000, times: 1 });
  const slowPoll = ben.do('pollCommunities');
  await expect.poll(() => isPolling).toBe(true);
  await ben.do('leaveCommunity', garden);
  await join(ben);
  await slowPoll;
  await expect.poll(() => see(ben, garden)).toEqual(['Early', 'Late']);
});

test('removes a room from the configuration when we leave it, even if it is stored there with an older address', async () => {
  const [ada] = devices;
  const { key, rooms } = network.communities;
  rooms.add('porch', 'Porch', '');
  const porch = lounge.replace('lounge', 'porch');
  await ada.do('addToConfiguration', `${porch.replace('https:', 'http:')}?public_key=${key}`);
  await ada.do('startCommunities');
  await expect.poll(() => ada.do('lookAtRoom', porch)).toMatchObject({ name: 'Porch' });
  await ada.do('leaveCommunity', porch);
  expect(await ada.do('readConfiguration')).not.toContainEqual(expect.stringContaining('porch'));
});

test('does not join a room that another device leaves before the server has answered', async () => {
  const [ada] = devices;
  const { url, key, rooms } = network.communities;
  rooms.add('yard', 'Yard', '');
  const yard = lounge.replace('lounge', 'yard');
  await ada.do('joinCommunity', `${url}/yard?public_key=${key}`);
  await ada.do('push');
  const on = 'GET /room/yard';
  const countAnswers = () => network.requests.filter(one => one.what === on && one.status).length;
  const answersBefore = countAnswers();
  network.faults.add({ on, delayMs: 5000, times: 1 });
  const laptop = await startDevice(network, 1);
  await laptop.do('poll');
  await ada.do('leaveCommunity', yard);
  await ada.do('push');
  await laptop.do('poll');
  expect(await laptop.do('readConfiguration')).not.toContainEqual(expect.stringContaining('yard'));
  await expect.poll(countAnswers, PATIENCE).toBeGreaterThan(answersBefore);
  // The delayed answer has arrived. Poll once more, so that the laptop has also handled it.
  await see(laptop, lounge);
  expect(await laptop.do('lookAtRoom', yard)).toBe(null);

  // The user can join the room again at once, and stays in it.
  await laptop.do('joinCommunity', `${url}/yard?public_key=${key}`);
  expect(await laptop.do('readConfiguration')).toContainEqual(expect.stringContaining('yard'));
  await endDevices([laptop]);
});

test("sends posts with the right time, even if the computer's clock was just set wrongly", async () => {
  const [ada, ben] = devices;
  const { url, key, rooms } = network.communities;
  rooms.add('cellar', 'Cellar', '');
  const cellar = lounge.replace('lounge', 'cellar');
  for (const device of [ada, ben]) {
    await device.do('joinCommunity', `${url}/cellar?public_key=${key}`);
  }
  await ben.do('shiftClock', DURATION.DAYS);
  await ben.do('sendFile', cellar, 'key.txt', 'Under the mat');
  await expect.poll(() => see(ada, cellar)).toEqual(['key.txt, key.txt here']);
  await ben.do('shiftClock', -DURATION.DAYS);
});

test('shows new posts after a community server has lost its latest ones', async () => {
  const [ada, ben] = devices;
  const { url, key, rooms } = network.communities;
  rooms.add('attic', 'Attic', '');
  const attic = lounge.replace('lounge', 'attic');
  for (const device of [ada, ben]) {
    await device.do('joinCommunity', `${url}/attic?public_key=${key}`);
  }
  for (const text of ['Kept', 'Lost', 'Lost, too']) {
    await ada.do('writePost', attic, text);
    await expect.poll(() => see(ben, attic)).toContain(text);
  }
  const outage = network.faults.add({ at: network.deployment.TOLVAN_DOMAIN, refuse: true });
  await Promise.all([ada, ben].map(device => device.do('pollCommunities')));
  rooms.restoreBackup(rooms.recentPosts('attic')[2].id);
  outage();
  await ada.do('writePost', attic, 'New');
  await expect.poll(() => see(ben, attic)).toEqual(['Kept', 'Lost', 'Lost, too', 'New']);
  await ben.do('react', attic, 'New', '🎉');
  await expect.poll(() => see(ada, attic)).toContain('New, sent, 🎉1');
});

test('shows a sent direct message in only one chat, even if both members have started a chat with each other', async () => {
  const [, ben, eve] = devices;
  await eve.do('writePost', lounge, 'Hey');
  await expect.poll(() => see(ben, lounge)).toContain('Hey');
  await expect.poll(() => see(eve, lounge)).toContain('Hi');
  const benHere = await eve.do('writeToAuthor', lounge, 'Hi', 'Are you Ben?');
  const eveId = await eve.do('getAccountId');
  const readAsBen = async (chat: string) => {
    await ben.do('pollCommunities');
    return (await ben.do('readChat', chat)).map(({ text, status }) => [text, status]);
  };
  // Eve can still send Ben direct messages after leaving the lounge, since she is in another room on the same
  // server.
  await eve.do('leaveCommunity', lounge);
  await eve.do('write', benHere, 'Hello?');
  const received = ['Are you Ben?', 'Hello?'].map(text => [text, undefined]);
  await expect.poll(() => readAsBen(eveId)).toEqual(received);
  const [{ vessa_id: chat }] = network.communities.rooms.recentPosts('lounge');
  network.faults.add({ on: `POST /inbox/${chat}`, loseAnswer: true, times: 1 });
  await ben.do('writeToAuthor', lounge, 'Hey', 'Are you Eve?');
  await expect.poll(() => readAsBen(chat)).toEqual([['Are you Eve?', 'sent']]);
  // Poll twice: the first poll may have begun before the message was stored.
  for (const _ of [1, 2]) expect(await readAsBen(eveId)).toEqual(received);
});

test('posts a file after a short outage, and shows the post only once although it was sent twice', async () => {
  const [ada, ben] = devices;
  const seeCards = async (device: Device) =>
    (await see(device, lounge))?.filter(text => text.startsWith('card.txt'));
  // Simulate a server that is restarting (502) and then busy (429).
  for (const status of [502, 429]) {
    network.faults.add({ on: 'POST /room/lounge/file', status, times: 2 });
  }
  network.faults.add({ on: 'POST /room/lounge/message', loseAnswer: true });
  network.faults.add({ on: 'POST /batch', status: 502 });
  await ada.do('sendFile', lounge, 'card.txt', 'Happy birthday');
  await expect.poll(() => seeCards(ada), PATIENCE).toEqual(['card.txt, error, card.txt here']);
  const { rooms } = network.communities;
  const countPosts = () => rooms.recentPosts('lounge').length;
  const posted = countPosts();
  network.faults.clear();
  await ada.do('resendFailed', lounge);
  await expect.poll(countPosts).toBeGreaterThan(posted);
  await expect.poll(() => seeCards(ben)).toEqual(['card.txt, card.txt here']);
  await expect.poll(() => seeCards(ada)).toEqual(['card.txt, sent, card.txt here']);
});

test('keeps a reaction to a post that was sent twice, of which the server keeps only the first copy', async () => {
  const [ada, ben] = devices;
  const seePost = async (device: Device) =>
    (await see(device, kitchen))?.find(text => text.startsWith('Soup'));
  network.faults.add({ on: 'POST /room/kitchen/message', loseAnswer: true, times: 1 });
  const stopPolls = network.faults.add({ on: 'POST /batch', status: 502 });
  await ada.do('writePost', kitchen, 'Soup');
  await expect.poll(() => seePost(ada), PATIENCE).toBe('Soup, sent');
  // 🎉 is on its way to the second copy of the post, and 👍 waits behind it.
  const [{ id }] = network.communities.rooms.recentPosts('kitchen');
  const on = `PUT /room/kitchen/reaction/${id}/${encodeURIComponent('🎉')}`;
  const release = network.faults.hold({ on });
  for (const emoji of ['🎉', '👍']) await ada.do('react', kitchen, 'Soup', emoji);
  await expect.poll(() => seePost(ada)).toBe('Soup, sent, 🎉1');
  stopPolls();
  const isCopyLeft = () =>
    network.communities.rooms.recentPosts('kitchen').some(post => post.id === id);
  await expect.poll(async () => (await seePost(ada)) && isCopyLeft(), PATIENCE).toBe(false);
  release();
  await expect.poll(() => seePost(ben), PATIENCE).toBe('Soup, 👍1, 🎉1');
  await expect.poll(() => seePost(ada)).toBe('Soup, sent, 👍1, 🎉1');
});

test('only admins can change a room, ban members and clear reactions', async () => {
  const [ada, ben, eve] = devices;
  const help = lounge.replace('lounge', 'help');
  const { rooms, url, key } = network.communities;
  for (const device of devices) {
    await device.do('joinCommunity', `${url}/help?public_key=${key}`);
  }
  await ada.do('writePost', help, 'Ask me');
  await expect.poll(() => see(eve, help)).toEqual(['Ask me']);
  await eve.do('writePost', help, 'Cheap watches');
  await expect.poll(() => see(ada, help)).toEqual(['Ask me, sent', 'Cheap watches']);
  await expect.poll(() => see(ben, help)).toHaveLength(2);
  expect(await ada.do('changeRoomDetailsTolvanV3', help, 'Service', 'We know')).toBe(false);
  expect(await ada.do('banAuthor', help, 'Cheap watches')).toBe(false);
  expect(await ada.do('clearReaction', help, 'Ask me', '🎉')).toBe(false);

  const [, post] = rooms.recentPosts('help');
  rooms.setRights('help', post.vessa_id, { admin: true, moderator: true, visible: true });
  expect(await ada.do('changeRoomDetailsTolvanV3', help, 'Service', 'We know')).toBe(true);
  expect(await ada.do('changeRoomPicture', help, 'red')).toBe(true);
  const changed = { name: 'Service', isPictureRed: true };
  // Wait for the new details, because a poll that began before the change still returns the old ones.
  await expect.poll(() => ada.do('lookAtRoom', help), PATIENCE).toMatchObject(changed);
  expect(await ada.do('banAuthor', help, 'Cheap watches')).toBe(true);
  await expect.poll(() => see(ben, help)).toEqual(['Ask me']);
  await expect.poll(() => ben.do('lookAtRoom', help)).toMatchObject(changed);
  await eve.do('writePost', help, 'More watches');
  await expect.poll(() => see(eve, help)).toContain('More watches, error');
  expect(await see(ben, help)).toEqual(['Ask me']);

  // Changing the description doesn't undo a new name that another admin has just set.
  rooms.change('help', { name: 'Support' });
  expect(await ada.do('changeRoomDetailsTolvanV3', help, 'Service', 'Ask away')).toBe(true);
  const readDetails = () => rooms.list().find(({ token }) => token === 'help');
  expect(readDetails()).toMatchObject({ name: 'Support', description: 'Ask away' });
  const { name = '' } = (await ada.do('lookAtRoom', help)) ?? {};
  rooms.change('help', { name: 'Help desk' });
  expect(await ada.do('changeRoomDetailsTolvanV3', help, name, '')).toBe(true);
  expect(readDetails()).toMatchObject({ name: 'Help desk', description: '' });
});

test("if a community's server does not answer, a second device joins its rooms later, and does not remove them from the configuration", async () => {
  const [ada] = devices;
  await ada.do('push');
  const at = network.deployment.TOLVAN_DOMAIN;
  const stopHanging = network.faults.add({ at, hang: true });
  const laptop = await startDevice(network, 1);
  // The messages of contacts arrive although the community's server does not answer.
  await laptop.do('poll');
  expect(await laptop.do('lookAtRoom', lounge)).toBe(null);
  stopHanging();
  network.faults.add({ at, refuse: true });
  await laptop.do('push');
  await ada.do('poll');
  network.faults.clear();
  await expect.poll(() => see(laptop, lounge)).toEqual(await see(ada, lounge));
  await laptop.do('leaveCommunity', lounge);
  await expect
    .poll(async () => {
      await laptop.do('push');
      await ada.do('poll');
      return ada.do('lookAtRoom', lounge);
    })
    .toBe(null);
  await endDevices([laptop]);
});

test('shows each post once to all members, although the server fails often and applications are killed', async () => {
  const at = network.deployment.TOLVAN_DOMAIN;
  const post = 'POST /room/kitchen/message';
  const everyNth = (nth: number) => {
    let count = 0;
    return () => ++count % nth === 0;
  };
  network.faults.add({ at, loseAnswer: true, when: everyNth(5) });
  network.faults.add({ at, status: 500, when: everyNth(11) });
  network.faults.add({ at, refuse: true, when: everyNth(13) });
  network.faults.add({ at, on: post, loseAnswer: true, when: everyNth(3) });
  // Delay one post for longer than the time-out of a request.
  network.faults.add({ at, on: post, delayMs: 11_000, times: 1 });
  network.faults.add({ at, hang: true, times: 1, when: everyNth(40) });
  const written: string[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    for (const [index, device] of devices.entries()) {
      written.push(`${round} of ${index}`);
      await device.do('writePost', kitchen, `${round} of ${index}`);
    }
    // Kill a device whose last posts may not have arrived yet.
    const index = round % devices.length;
    await devices[index].kill();
    devices[index] = await startDevice(network, index + 1, devices[index].folder);
    await devices[index].do('startCommunities');
    await devices[index].do('resend');
    for (const device of devices) await device.do('resendFailed', kitchen);
  }
  network.faults.clear();
  const readAll = async () => {
    for (const device of devices) await device.do('resendFailed', kitchen);
    const seen = await Promise.all(devices.map(device => see(device, kitchen)));
    return seen.map(posts =>
      posts?.filter(text => / of /.test(text)).map(text => text.replace(', sent', '')),
    );
  };
  const isDone = async () => {
    const [first, ...others] = await readAll();
    return others.every(other => `${other}` === `${first}`) && first?.toSorted();
  };
  await expect.poll(isDone, PATIENCE).toEqual(written.toSorted());
  const answers = network.requests.filter(({ what, status }) => what === post && status === 201);
  expect(answers.length).toBeGreaterThan(written.length);
}, 200_000);
