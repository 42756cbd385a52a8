/*
 * Runs the settings cache against a real test database. Every test starts with a new connection
 * whose settings are already loaded and migrated. A further `Storage.fetch` stands for a restart,
 * because it empties the cache and reads all items again. Items written with `createOrUpdateItem`
 * bypass the cache and appear only after such a fetch.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { listen } from '../shared/events';
import { channels } from './channels';
import { createOrUpdateItem, getAllItems, getItemById } from './items';
import {
  getOurPubKeyStrFromStorage,
  getRecentReactions,
  Storage,
  saveRecentReactions,
} from './storage';
import { type ConnectedDatabase, connectDatabase } from './testing/connect_database';
import { makeTestAccount, saveTestAccount } from './testing/test_account';

let database: ConnectedDatabase;

beforeEach(async () => {
  database = await connectDatabase();
});

afterEach(async () => {
  vi.unstubAllGlobals();
  await database.remove();
});

test('keeps values and their types after a restart', async () => {
  // The text 'true' must not turn into a boolean, and null must not count as missing.
  const settings = { yes: true, no: false, text: 'true', nothing: null, count: 0, list: [1, 'a'] };
  for (const [key, value] of Object.entries(settings)) await Storage.put(key, value);
  await Storage.increment('count');
  await Storage.fetch();

  for (const [key, value] of Object.entries({ ...settings, count: 1 })) {
    expect(Storage.get(key, 'default')).toEqual(value);
  }
  expect(Storage.get('unknown', 'default')).toBe('default');
  // The stored false wins over the fallback true, while the text 'true' is no boolean and gives
  // the fallback.
  expect([Storage.getBoolOr('no', true), Storage.getBoolOr('text', false)]).toEqual([false, false]);
  await expect(Storage.put('yes', undefined)).rejects.toThrow('Tried to store undefined');
  // A function can't be saved. The old value must stay, even after two failed attempts at the same time.
  const fail = () => Storage.put('text', () => {});
  // Both calls change the cache before either failure is handled, so the second sees the first
  // one's function as the old value. Restoring that would be wrong, so `put` reads the stored
  // value again.
  const attempts = await Promise.allSettled([fail(), fail()]);
  expect(attempts.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(Storage.get('text')).toBe('true');

  // Only the next call fails. After that the spy calls the real channel, so the second `remove`
  // succeeds.
  vi.spyOn(channels, 'removeItemById').mockRejectedValueOnce(new Error('the disk is full'));
  await expect(Storage.remove('yes')).rejects.toThrow('the disk is full');
  expect(Storage.get('yes')).toBe(true);
  await Storage.remove('yes');
  expect([Storage.get('yes'), await getItemById('yes')]).toEqual([undefined, null]);
});

test('emits settingChanged for booleans at once, before they are saved', async () => {
  const id = 'audioAutoplay';
  const heard: unknown[] = [];
  const stopListening = listen('settingChanged', setting => heard.push(setting));
  const writing = Storage.put('audioAutoplay', false);
  // `put` runs up to its first `await` before it returns, so cache and event can be checked
  // without waiting.
  expect([Storage.get('audioAutoplay'), heard]).toEqual([false, [{ id, value: false }]]);
  await writing;
  // A text is announced as `itemChanged`, so it must not appear in `heard`.
  await Storage.put('notification-setting', 'count');
  await Storage.remove('audioAutoplay');
  stopListening();
  expect(heard).toEqual([
    { id, value: false },
    { id, value: undefined },
  ]);
});

test('stores the keys of our account as base64 text and returns them as bytes', async () => {
  const { accountId, identityKey } = await saveTestAccount();
  await createOrUpdateItem({ id: 'profileKey', value: Uint8Array.of(255, 0) });
  await Storage.fetch();

  expect(getOurPubKeyStrFromStorage()).toBe(accountId);
  const stored = Storage.get<typeof identityKey>('identityKey');
  expect(new Uint8Array(stored!.pubKey)).toEqual(identityKey.pubKey);
  expect(new Uint8Array(stored!.privKey)).toEqual(identityKey.privKey);
  expect(new Uint8Array(Storage.get<ArrayBuffer>('profileKey')!)).toEqual(Uint8Array.of(255, 0));
  // Saving must not change the caller's object.
  expect(identityKey).toEqual((await makeTestAccount()).identityKey);
});

test('returns the default emojis for reactions until the user has reacted to a message', async () => {
  // An empty list is joined to an empty text, which counts as no choice. Splitting it would give
  // one empty emoji.
  await saveRecentReactions([]);
  expect(getRecentReactions()).toHaveLength(6);
  await saveRecentReactions(['🎉', '👍']);
  expect(getRecentReactions()).toEqual(['🎉', '👍']);
});

// A theme without an entry in `RENAMED_THEMES`, such as ocean-light, keeps its name. For
// undefined, no old item is written.
test.each([
  ['dark', 'classic-dark'],
  ['light', 'classic-light'],
  ['ocean-light', 'ocean-light'],
  ['', 'classic-dark'],
  [undefined, 'classic-dark'],
])('the old theme "%s" becomes "%s"', async (oldTheme, theme) => {
  // Connecting has already migrated the settings, and a stored version of 1 would make the next
  // fetch skip the conversion.
  await forgetMigration();
  if (oldTheme !== undefined) await createOrUpdateItem({ id: 'theme-setting', value: oldTheme });
  await Storage.fetch();
  expect([Storage.get('settingsTheme'), Storage.get('storage_version')]).toEqual([theme, 1]);
  expect(Storage.get('theme-setting')).toBeFalsy();
});

test('moves the settings from the former web storage, skipping invalid ones', async () => {
  // Only `showRecoveryPhrasePrompt` can be moved: 'yes' is no boolean, and `other` is not among
  // the keys to move.
  const userConfig = { audioAutoplay: 'yes', showRecoveryPhrasePrompt: true, other: true };
  const webStorage = new Map([
    ['persist:root', JSON.stringify({ userConfig: JSON.stringify(userConfig) })],
  ]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => webStorage.get(key) ?? null,
    removeItem: (key: string) => webStorage.delete(key),
  });
  await forgetMigration();
  await Storage.fetch();
  expect(Storage.get('showRecoveryPhrasePrompt')).toBe(true);
  expect([Storage.get('audioAutoplay'), Storage.get('other'), webStorage.size]).toEqual([
    undefined,
    undefined,
    0,
  ]);
});

test('runs the `onready` callbacks even if converting the old settings fails, and converts them at the next start', async () => {
  await forgetMigration();
  await createOrUpdateItem({ id: 'theme-setting', value: 'light' });
  // A finished registration without an account id makes the migration fail.
  await createOrUpdateItem({ id: 'chromiumRegistrationDone', value: '' });
  // Without the reset, storage would still count as ready, and `onready` would call back before
  // the failing fetch.
  Storage.reset();
  const onReady = vi.fn(() => Storage.get('settingsTheme'));
  Storage.onready(onReady);

  // The theme is moved first, then `put` rejects the undefined account id. The version is not
  // saved, so the next fetch migrates again.
  await expect(Storage.fetch()).rejects.toThrow();
  expect(onReady).toHaveReturnedWith('classic-light');

  const { accountId } = await saveTestAccount();
  await Storage.fetch();
  // The first fetch emptied the list of waiting callbacks, so the second has none to run.
  expect(onReady).toHaveBeenCalledOnce();
  expect(Storage.get('primaryDevicePubKey')).toBe(accountId);
  expect(Storage.get('settingsTheme')).toBe('classic-light');
});

/** Simulates a database from before the settings had versions. */
async function forgetMigration(): Promise<void> {
  // `Storage.remove` clears both cache and database. Without `storage_version`, the version counts
  // as 0.
  for (const { id } of await getAllItems()) await Storage.remove(id);
}
