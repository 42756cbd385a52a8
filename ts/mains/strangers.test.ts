/** Tests how two strangers who meet in a community get to know each other. */
import { expect, test, vi } from 'vitest';
import { sleepFor } from '../util/promise';
import { share } from '../util/testing/share';
import type { Device } from './testing/start_device';
import { readChats, type Stranger, startMeeting } from './testing/strangers';

// Vitest's default limit of 5 seconds would be too short, as the first test alone sleeps for 6
// seconds.
vi.setConfig({ testTimeout: 90_000 });
/**
 * Both tests use this meeting, so each lets its own members join and looks only at their chats.
 */
const meeting = share(startMeeting, 'end');

/** Sends a direct message in the community that the server refuses. */
async function failToWrite(device: Device, { blindedId }: Stranger, text: string): Promise<void> {
  // Only letters to this one inbox fail. The fault stays in place until end is called.
  const end = meeting.network.faults.add({ on: `POST /inbox/${blindedId}`, status: 403 });
  await device.do('writeToMember', meeting.lounge, blindedId, text);
  // Waits until the failure is recorded, because lifting the fault earlier could let the message
  // through. The pattern has one entry, so the chat must have been empty before.
  await expect.poll(() => device.do('readChat', blindedId)).toMatchObject([{ status: 'error' }]);
  end();
}

test('when a member of a community answers from their account, our two chats with them become one, which can be deleted on all devices', async () => {
  const [amaka, hauwa] = [await meeting.join('Amaka'), await meeting.join('Hauwa')];
  // Hauwa writes to the account id, whereas Amaka later writes to the blinded id. That gives each
  // of Amaka's two devices two chats, hence the 4 below.
  await hauwa.devices[0].do('write', amaka.id, 'Are you Amaka?');
  await meeting.settle([amaka, hauwa]);
  await amaka.devices[0].do('writeToMember', meeting.lounge, hauwa.blindedId, 'I like your post');
  await meeting.settle([amaka, hauwa]);
  // Amaka can't know yet that both are one person.
  expect(await readChats(amaka)).toHaveLength(4);
  const [phone, laptop] = amaka.devices;
  // The laptop is off from now on.
  amaka.devices = [phone];
  // This message from Hauwa's account follows Amaka's letter to her blinded id, and it is what
  // lets the phone join the two chats.
  await hauwa.devices[0].do('write', amaka.id, 'Thank you');
  await meeting.settle([amaka, hauwa]);
  const texts = ['Are you Amaka?', 'I like your post', 'Thank you'];
  const chat = { id: hauwa.id, isRequest: false, isWaiting: false, texts };
  expect(await readChats(amaka)).toMatchObject([chat]);

  // Deleting a chat keeps messages of others that are younger than 5 seconds.
  await sleepFor(6000);
  await phone.do('remove', hauwa.id);
  await phone.do('push');
  // The laptop still holds both chats from before it was off, and the third device starts afresh.
  // Neither may show the chat after settling.
  amaka.devices = [phone, laptop, await meeting.addDevice(amaka.account)];
  await meeting.settle([amaka]);
  expect(await readChats(amaka)).toEqual([]);
});

test('does not reveal the account of a member whose message was never sent', async () => {
  const [amaka, bisi] = [await meeting.join('Amaka'), await meeting.join('Bisi')];
  const [phone] = bisi.devices;
  await failToWrite(phone, amaka, 'oops');
  // Removes the failed message on this device only. What is left must not count as if Bisi had
  // written to Amaka.
  await phone.do('deleteHere', amaka.blindedId, 'oops');
  await amaka.devices[0].do('writeToMember', meeting.lounge, bisi.blindedId, 'Hello');
  await meeting.settle([amaka, bisi]);
  expect(await readChats(bisi)).toMatchObject([
    { id: amaka.id, isRequest: true, texts: ['Hello'] },
    { id: amaka.id, isRequest: true, texts: ['Hello'] },
  ]);
  // Reading the request must not tell Amaka who Bisi is. The pause and the settling give anything
  // sent by mistake time to arrive before the check.
  await phone.do('read', amaka.id);
  await sleepFor(500);
  await meeting.settle([amaka, bisi]);
  for (const device of amaka.devices) {
    expect(await device.do('getKnownAccount', bisi.blindedId)).toBeUndefined();
  }
});
