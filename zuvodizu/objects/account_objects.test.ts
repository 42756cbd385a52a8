/*
 * Lets several in-memory devices of one account change their profile, contacts, groups and read
 * states, exchange the results and check that they agree. The devices share one secret key,
 * because messages are sealed and opened with the seed derived from it. `sync` stands in for the
 * network and carries changes in one direction, so a test calls it once for each direction that
 * matters. Conflicts are settled by dates, so the tests move the shared clock `seconds` by hand.
 * The order of edits, clock steps and syncs is therefore part of what a test checks.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { fromHex, toHex } from '../crypto/bytes';
import { keyPairOfSeed, ready } from '../crypto/keys';
import type { ConfigMessage, ContactInput } from '../types';
import type { AccountObject } from './account_object';
import { ContactsConfigWrapperNode } from './contacts';
import { ConvoInfoVolatileWrapperNode } from './convo_info_volatile';
import { UserConfigWrapperNode } from './user_config';
import { UserGroupsWrapperNode } from './user_groups';

/**
 * An id is a two-digit prefix plus 32 bytes in hex, 66 characters in total. Contacts and legacy
 * groups use `05`, groups use `03`, and a contact with a group's prefix is rejected.
 */
const ALICE = `05${'a1'.repeat(32)}`;
const BOB = `05${'b2'.repeat(32)}`;
const GROUP = `03${'c3'.repeat(32)}`;
const SERVER_KEY = 'd4'.repeat(32);
const ROOM = 'http://community.example.org:8080/Lounge';
const PICTURE = { url: 'http://files.example.org/1', key: new Uint8Array(32).fill(1) };
const OTHER_PICTURE = { url: 'http://files.example.org/2', key: new Uint8Array(32).fill(2) };
const NOTHING = { url: null, key: null };

let secretKey: Uint8Array;
/**
 * This clock runs on through the whole file and is never reset. Expected dates must therefore be
 * computed from its current value or from one saved within the test, not from the initial number.
 */
let seconds = 1_800_000_000;
/**
 * `now` reads `seconds` at each call, so moving the clock also affects devices that were created
 * earlier.
 */
const options = { now: () => seconds * 1000 };

beforeAll(async () => {
  await ready;
  // The fixed seed gives the same account in every run. The key has to be the 64-byte secret key,
  // because the constructor throws for any other length.
  secretKey = keyPairOfSeed(new Uint8Array(32).fill(9)).secretKey;
});

/** Pushes all changes of one device and merges them on the other. */
function sync(from: AccountObject, to: AccountObject): string[] {
  const messages: ConfigMessage[] = [];
  // Pushing repeats until nothing is left to upload. The loop ends only because `confirmPushed`
  // settles what `push` returned; without that call, `needsPush` would stay true.
  while (from.needsPush()) {
    const { data, seqno } = from.push();
    // A push can consist of several parts, so the index keeps their hashes apart. For example, the
    // second part of a push with seqno 3 gets the hash `1800000000-3-1` while the clock shows its
    // first value.
    const stored = data.map((part, i) => ({ data: part, hash: `${seconds}-${seqno}-${i}` }));
    from.confirmPushed({ seqno, hashes: stored.map(({ hash }) => hash) });
    messages.push(...stored);
  }
  // The messages are merged in one call after the loop, and `from` learns nothing about the state
  // of `to`. If there was nothing to push, `merge` gets an empty list.
  return to.merge(messages);
}

describe('the configuration object with our profile', () => {
  test('changes the date of the profile only if other people can see the change', () => {
    const profile = new UserConfigWrapperNode(secretKey, null, options);
    expect(profile.getProfileUpdatedSeconds()).toBe(0);
    expect(profile.getEnableBlindedMsgRequest()).toBeNull();
    profile.setName('Ann');
    profile.setNewProfilePic(PICTURE);
    profile.setName('Anna');
    // The clock stands still during the three visible changes, so the date has to run ahead of it
    // to grow with each change: `seconds`, then `seconds + 1`, then `seconds + 2`.
    expect(profile.getProfileUpdatedSeconds()).toBe(seconds + 2);
    profile.setPriority(-1);
    profile.setNoteToSelfExpiry(60);
    profile.setEnableBlindedMsgRequest(false);
    // Saving the name that is already stored is no change, so it must not move the date either.
    profile.setName('Anna');
    expect(profile.getProfileUpdatedSeconds()).toBe(seconds + 2);
    expect([profile.getPriority(), profile.getNoteToSelfExpiry()]).toEqual([-1, 60]);
    // `false` is a stored answer and differs from the initial `null`, which means that nothing was
    // ever chosen.
    expect(profile.getEnableBlindedMsgRequest()).toBe(false);
  });

  test('setName rejects a name that is too long, and setNameTruncated shortens it', () => {
    const profile = new UserConfigWrapperNode(secretKey, null, options);
    // The emoji takes two UTF-16 units, so the string has a length of 97. Shortening has to drop
    // the emoji as a whole, because a cut between its two units would leave half a character after
    // the 95 letters.
    const long = `${'x'.repeat(95)}😀`;
    expect(() => profile.setName(long)).toThrow('too long');
    profile.setNameTruncated(long);
    expect(profile.getName()).toBe('x'.repeat(95));
  });

  test('gets a newer date if one device has changed the name and another one the picture', () => {
    const laptop = new UserConfigWrapperNode(secretKey, null, options);
    const phone = new UserConfigWrapperNode(secretKey, null, options);
    laptop.setName('Ann');
    laptop.setNewProfilePic(PICTURE);
    sync(laptop, phone);
    seconds += 10;
    // The laptop removes the picture at +10 and the phone renames at +20, neither knowing of the
    // other. After the merge the phone holds a combination that existed on neither device, so even
    // its own later date is too old for it.
    laptop.setNewProfilePic(NOTHING);
    seconds += 10;
    phone.setName('Anna');
    const known = phone.getProfileUpdatedSeconds();
    sync(laptop, phone);
    expect([phone.getName(), phone.getProfilePic()]).toEqual(['Anna', NOTHING]);
    expect(phone.getProfileUpdatedSeconds()).toBeGreaterThan(known);
    sync(phone, laptop);
    expect(laptop.getProfileUpdatedSeconds()).toBe(phone.getProfileUpdatedSeconds());
    // The laptop adopts the phone's date instead of making another one. Otherwise two devices
    // could keep answering each other with newer dates forever.
    expect(laptop.needsPush()).toBe(false);
  });

  test('a device that restores the account keeps a name that was chosen there before the first merge', () => {
    const old = new UserConfigWrapperNode(secretKey, null, options);
    old.setName('Ann');
    old.setNewProfilePic(PICTURE);
    seconds += 10;
    const unchanged = new UserConfigWrapperNode(secretKey, null, options);
    const renamed = new UserConfigWrapperNode(secretKey, null, options);
    // `restore` fills in provisional values, which give way to whatever the first merge brings.
    // Only the later `setName` on `renamed` counts as the user's choice, although the restored
    // values are also newer than those on `old`.
    for (const device of [unchanged, renamed]) device.restore({ name: '0800', priority: -1 });
    renamed.setName('Anna');
    // This calls `push` directly because two devices need the same messages. `sync` would confirm
    // them, and a second call would find nothing left to push.
    const messages = old.push().data.map((data, i) => ({ data, hash: String(i) }));
    for (const device of [unchanged, renamed]) device.merge(messages);
    const read = (device: UserConfigWrapperNode) =>
      [device.getName(), device.getProfilePic(), device.getPriority()] as const;
    // The priority is 0 and not the restored -1: `old` never set one, so the default applies.
    expect(read(unchanged)).toEqual(['Ann', PICTURE, 0]);
    expect(read(renamed)).toEqual(['Anna', PICTURE, 0]);
    expect(unchanged.needsPush()).toBe(false);
  });

  test('a new URL for the old picture never replaces a newly chosen picture', () => {
    const laptop = new UserConfigWrapperNode(secretKey, null, options);
    const phone = new UserConfigWrapperNode(secretKey, null, options);
    laptop.setNewProfilePic(PICTURE);
    sync(laptop, phone);
    phone.setNewProfilePic(OTHER_PICTURE);
    seconds += 10;
    // The key stays the same and only the URL changes. This happens 10 s after the phone chose
    // another picture, so comparing dates alone would let the old picture win.
    laptop.setReuploadProfilePic({ ...PICTURE, url: 'http://files.example.org/renewed' });
    expect(laptop.getProfilePic().url).toBe('http://files.example.org/renewed');
    sync(phone, laptop);
    expect(laptop.getProfilePic()).toEqual(OTHER_PICTURE);
    laptop.setNewProfilePic(NOTHING);
    // The laptop has removed its picture by now, so a finished upload of the former one must not
    // bring it back.
    laptop.setReuploadProfilePic(OTHER_PICTURE);
    expect(laptop.getProfilePic()).toEqual(NOTHING);
  });
});

describe('the configuration object with our contacts', () => {
  const alice: ContactInput = { id: ALICE, name: 'Alice', approved: true, priority: 1 };

  test('stores when a contact was hidden, blocked, unblocked and deleted', () => {
    const contacts = new ContactsConfigWrapperNode(secretKey, null, options);
    const phone = new ContactsConfigWrapperNode(secretKey, null, options);
    const start = seconds;
    contacts.set({ ...alice, blocked: true });
    seconds += 10;
    // Changing the priority from 1 to -1 hides the contact, and `set` then copies the date of that
    // change, `start + 10`, into a field of its own.
    contacts.set({ ...alice, blocked: true, priority: -1 });
    seconds += 10;
    // Showing the chat again leaves the hiding date in place, because `set` writes it only when a
    // visible contact becomes hidden. The block is unchanged throughout, so it keeps the date
    // `start`.
    contacts.set({ ...alice, blocked: true, priority: 0 });
    sync(contacts, phone);
    const times = {
      deletedAtSeconds: 0,
      hiddenAtSeconds: start + 10,
      blockedAtSeconds: start,
      unblockedAtSeconds: 0,
    };
    expect(phone.getTimes(ALICE)).toEqual(times);
    // Erasing at `start + 20` also drops the hiding date. The contact that is added again isn't
    // blocked, and its unblocking date is the later of the date of its block field and the
    // deletion, here `start + 20`.
    phone.erase(ALICE);
    phone.set(alice);
    sync(phone, contacts);
    expect(contacts.getTimes(ALICE)).toEqual({
      deletedAtSeconds: start + 20,
      hiddenAtSeconds: 0,
      blockedAtSeconds: 0,
      unblockedAtSeconds: start + 20,
    });
    seconds += 10;
    phone.set({ ...alice, blocked: true });
    seconds += 10;
    // This unblocking at `start + 40` is later than the deletion at `start + 20`, so now the
    // field's own date decides.
    phone.set(alice);
    expect(phone.getTimes(ALICE)).toMatchObject({ unblockedAtSeconds: start + 40 });
  });

  test('keeps a contact unblocked if an offline device deletes them before it learns that they were blocked', () => {
    const phone = new ContactsConfigWrapperNode(secretKey, null, options);
    const tablet = new ContactsConfigWrapperNode(secretKey, null, options);
    phone.set(alice);
    sync(phone, tablet);
    // The laptop starts from a dump made before the block. It knows the contact but not the block,
    // so its deletion at +20 says nothing about unblocking.
    const laptop = new ContactsConfigWrapperNode(secretKey, phone.dump(), options);
    seconds += 10;
    phone.set({ ...alice, blocked: true });
    sync(phone, tablet);
    seconds += 10;
    laptop.erase(ALICE);
    seconds += 10;
    // The block is from +10 and this unblocking from +30. The tablet still has the blocked record
    // when it receives the deletion, and must not revive the block, because the unblocking is
    // later than the block.
    phone.set(alice);
    sync(phone, laptop);
    sync(laptop, tablet);
    sync(tablet, phone);
    for (const device of [phone, tablet, laptop]) {
      // The contact may be gone or present after the merges; the test accepts both, as long as no
      // device shows a block.
      expect(device.get(ALICE)?.blocked ?? false).toBe(false);
    }
  });

  test('returns a contact as it was stored, with defaults for missing values', () => {
    const contacts = new ContactsConfigWrapperNode(secretKey, null, options);
    // Without a creation date, the current time is used, which is why `empty` below expects
    // `seconds`.
    contacts.set({ id: BOB });
    contacts.set({
      ...alice,
      nickname: 'Ali',
      approvedMe: true,
      blocked: true,
      priority: 3,
      createdAtSeconds: 5,
      expirationMode: 'deleteAfterSend',
      expirationTimerSeconds: 3600,
      profileUpdatedSeconds: 7,
      profilePicture: PICTURE,
    });
    const filled = {
      id: ALICE,
      name: 'Alice',
      nickname: 'Ali',
      approved: true,
      approvedMe: true,
      blocked: true,
      priority: 3,
      createdAtSeconds: 5,
      expirationMode: 'deleteAfterSend',
      expirationTimerSeconds: 3600,
      profileUpdatedSeconds: 7,
      profilePicture: PICTURE,
    };
    const empty = {
      id: BOB,
      name: null,
      nickname: null,
      approved: false,
      approvedMe: false,
      blocked: false,
      priority: 0,
      createdAtSeconds: seconds,
      expirationMode: 'off',
      expirationTimerSeconds: 0,
      profileUpdatedSeconds: 0,
      profilePicture: NOTHING,
    };
    // Bob was saved first but comes second, so callers can't rely on the order of insertion.
    expect(contacts.getAll()).toEqual([filled, empty]);
    // The copy gets no `options` and so uses the real clock. The dates still match, because they
    // come from the dump.
    expect(new ContactsConfigWrapperNode(secretKey, contacts.dump()).getAll()).toEqual([
      filled,
      empty,
    ]);
  });

  test('ignores contacts that have not changed, and profiles that are older than the stored one', () => {
    const contacts = new ContactsConfigWrapperNode(secretKey, null, options);
    const other = new ContactsConfigWrapperNode(secretKey, null, options);
    contacts.set({ ...alice, profileUpdatedSeconds: 100 });
    sync(contacts, other);
    // The profile date 100 equals the stored one, so no profile edit is made, and the different
    // creation date of a known contact is ignored. The next call fails the same comparison with
    // 99, while 101 further down passes it.
    contacts.set({ ...alice, profileUpdatedSeconds: 100, createdAtSeconds: 3 });
    contacts.set({ ...alice, profileUpdatedSeconds: 99, name: 'Old' });
    expect(contacts.needsPush()).toBe(false);
    contacts.set({ ...alice, profileUpdatedSeconds: 101, name: 'New' });
    expect(contacts.get(ALICE)?.name).toBe('New');
  });

  test('when two devices add the same contact, the newer profile of the contact wins', () => {
    const laptop = new ContactsConfigWrapperNode(secretKey, null, options);
    const phone = new ContactsConfigWrapperNode(secretKey, null, options);
    // Exchanging Bob first gives the phone a completed merge. Without it, the special rules for a
    // device that is still restoring the account would apply.
    laptop.set({ id: BOB });
    sync(laptop, phone);
    laptop.set({ ...alice, name: 'New', profileUpdatedSeconds: 200 });
    seconds += 10;
    // The phone saves 10 s later, but the profile field is dated with the profile's own time, so
    // 200 beats 100.
    phone.set({ ...alice, name: 'Old name', profileUpdatedSeconds: 100 });
    sync(laptop, phone);
    sync(phone, laptop);
    expect([laptop.get(ALICE)?.name, phone.get(ALICE)?.name]).toEqual(['New', 'New']);
  });

  test('ignores an outdated value that the application saves again after a merge', () => {
    const laptop = new ContactsConfigWrapperNode(secretKey, null, options);
    const phone = new ContactsConfigWrapperNode(secretKey, null, options);
    laptop.set(alice);
    laptop.set({ id: BOB });
    sync(laptop, phone);
    phone.set({ ...alice, blocked: true });
    phone.erase(BOB);
    sync(phone, laptop);
    // The application still holds its copy from before the merge. `blocked` is missing here just
    // as in its previous call, so it is no unblocking, while the new nickname is a real change.
    // Saving Bob again likewise doesn't undo his deletion.
    laptop.set({ ...alice, nickname: 'Ali' });
    laptop.set({ id: BOB });
    expect(laptop.get(ALICE)).toMatchObject({ blocked: true, nickname: 'Ali' });
    expect(laptop.get(BOB)).toBeNull();
    // This call shows that the application has caught up with the block, so leaving out `blocked`
    // in the next one does unblock the contact. For Bob, `erase` has the same effect before he is
    // added again.
    laptop.set({ ...alice, nickname: 'Ali', blocked: true });
    laptop.set({ ...alice, nickname: 'Ali' });
    laptop.erase(BOB);
    laptop.set({ id: BOB });
    expect(laptop.get(ALICE)?.blocked).toBe(false);
    expect(laptop.get(BOB)).not.toBeNull();
  });

  test('a device that restores the account gets the contacts of the other devices, and they get its new ones', () => {
    const old = new ContactsConfigWrapperNode(secretKey, null, options);
    const restored = new ContactsConfigWrapperNode(secretKey, null, options);
    old.set({ ...alice, nickname: 'Ali' });
    seconds += 100;
    // This bare contact is 100 s newer than the one on `old`. Its missing nickname must still not
    // count as a deletion of the stored one, because the device hasn't merged yet.
    restored.set({ id: ALICE });
    restored.set({ id: BOB });
    expect(sync(old, restored)).toHaveLength(1);
    expect(restored.get(ALICE)?.nickname).toBe('Ali');
    sync(restored, old);
    expect(old.getAll()).toEqual(restored.getAll());
    expect(old.get(BOB)).not.toBeNull();
  });

  test('a device that restores the account keeps what the user has changed there before its first merge', () => {
    const old = new ContactsConfigWrapperNode(secretKey, null, options);
    const restored = new ContactsConfigWrapperNode(secretKey, null, options);
    const [blocked, edited, deleted, hidden, unblocked] = ['a1', 'b2', 'c3', 'd4', 'e5'].map(
      byte => `05${byte.repeat(32)}`,
    );
    const timer = { expirationMode: 'deleteAfterSend', expirationTimerSeconds: 60 };
    const stored = { ...alice, nickname: 'Ali', ...timer };
    for (const id of [blocked, edited, deleted, hidden, unblocked]) old.set({ ...stored, id });
    seconds += 100;
    // The application stores blocked strangers as hidden, and removes them when they are unblocked.
    for (const id of [blocked, unblocked]) restored.set({ id, blocked: true, priority: -1 });
    for (const id of [edited, deleted, hidden]) restored.set({ id });
    seconds += 10;
    // These changes come 10 s after the contacts were added. That gap matters: a negative priority
    // counts as a decision only if it is dated after the contact was added, whereas a positive one
    // counts anyway.
    restored.set({ id: edited, nickname: 'Bobby', priority: 2 });
    restored.set({ id: hidden, priority: -1 });
    restored.erase(deleted);
    restored.set({ id: unblocked, priority: -1 });
    // `erase` keeps the block field in the erased record. The record is therefore not empty, and
    // the erasure counts as unblocking and not as deletion. The contact `deleted` has no such
    // field, so it does disappear.
    restored.erase(unblocked);
    sync(old, restored);
    sync(restored, old);
    expect(old.getAll()).toEqual(restored.getAll());
    // The contact `blocked` takes over the block but keeps priority 1 from `old`, since its -1 has
    // the same date as its addition. For the same reason its hiding date stays 0 below, while
    // `hidden` gets the date of the later change.
    expect(old.getAll()).toMatchObject([
      { ...stored, id: blocked, blocked: true },
      { ...stored, id: edited, nickname: 'Bobby', priority: 2 },
      { ...stored, id: hidden, priority: -1 },
      { ...stored, id: unblocked },
    ]);
    expect(old.getTimes(blocked).hiddenAtSeconds).toBe(0);
    expect(old.getTimes(hidden).hiddenAtSeconds).toBe(seconds);
  });

  test('changes from other devices replace contacts that were restored from an old database', () => {
    const phone = new ContactsConfigWrapperNode(secretKey, null, options);
    const laptop = new ContactsConfigWrapperNode(secretKey, null, options);
    const carol = `05${'c3'.repeat(32)}`;
    for (const id of [ALICE, BOB]) phone.set({ id, nickname: 'new' });
    phone.erase(BOB);
    for (const id of [ALICE, BOB, carol]) laptop.restore({ id, nickname: 'old' });
    // Uploading to a throwaway device settles the laptop's own changes. The next check shows that
    // pushing alone doesn't count as having merged.
    sync(laptop, new ContactsConfigWrapperNode(secretKey, null, options));
    expect(laptop.hasMerged()).toBe(false);
    sync(phone, laptop);
    expect(laptop.hasMerged()).toBe(true);
    // After the merge, restoring can't bring back Bob, whose deletion is now known. Carol stays,
    // because the phone never had her and so never deleted her.
    laptop.restore({ id: BOB });
    expect(laptop.getAll()).toMatchObject([
      { id: ALICE, nickname: 'new' },
      { id: carol, nickname: 'old' },
    ]);
  });

  test('rejects a contact only if its id is invalid', () => {
    const contacts = new ContactsConfigWrapperNode(secretKey, null, options);
    contacts.set({
      id: ALICE,
      name: 'x'.repeat(500),
      priority: Number.NaN,
      expirationMode: 'whenever',
      expirationTimerSeconds: -5,
      profilePicture: { url: 'http://files.example.org/1', key: new Uint8Array(5) },
    });
    expect(contacts.get(ALICE)).toMatchObject({ priority: 0, profilePicture: NOTHING });
    expect(contacts.get(ALICE)?.name).toHaveLength(96);
    // The four ids fail for different reasons: empty, a group's prefix, one digit short, and the
    // right length but with a `g` that is not a hex digit.
    for (const id of ['', GROUP, ALICE.slice(1), `${ALICE.slice(0, 65)}g`]) {
      expect(() => contacts.set({ id })).toThrow('not a');
    }
  });
});

describe('the configuration object with our groups', () => {
  test('setGroup keeps values that are left out, and markGroupKicked clears the credentials', () => {
    const groups = new UserGroupsWrapperNode(secretKey, null, options);
    // A priority alone isn't enough to create a group, so the result is null. The next call
    // supplies a name and credentials.
    expect(groups.setGroup({ pubkeyHex: GROUP, priority: 1 })).toBeNull();
    const authData = new Uint8Array(100).fill(1);
    groups.setGroup({ pubkeyHex: GROUP, name: 'Chess', authData, invitePending: true });
    // `null` means the same as leaving a value out, so it can't be used to clear the name or the
    // credentials.
    const group = groups.setGroup({ pubkeyHex: GROUP, priority: 1, name: null, authData: null });
    expect(group).toMatchObject({ name: 'Chess', authData, priority: 1, invitePending: true });
    expect(groups.markGroupKicked(GROUP)).toMatchObject({ kicked: true, authData: null });
    // Clearing `kicked` takes new credentials; the flag alone is ignored. This keeps an outdated
    // copy in the application from undoing the removal.
    expect(groups.setGroup({ pubkeyHex: GROUP, name: 'Chess', kicked: false })?.kicked).toBe(true);
    expect(groups.setGroup({ pubkeyHex: GROUP, authData })).toMatchObject({ kicked: false });
    expect(groups.markGroupDestroyed(GROUP)).toMatchObject({ destroyed: true, kicked: false });
    expect(groups.markGroupInvited(GROUP)).toMatchObject({ destroyed: false, invitePending: true });
    groups.eraseGroup(GROUP);
    expect(groups.getAllGroups()).toEqual([]);
    expect(() => groups.markGroupKicked(GROUP)).toThrow('not stored');
    const huge = new Uint8Array(50_000);
    expect(() => groups.setGroup({ pubkeyHex: GROUP, authData: huge })).toThrow('100 bytes');
  });

  test.each(['accept', 'decline'])(
    'keeps a group whose invitation was accepted on one device and declined on another (first: %s)',
    first => {
      const laptop = new UserGroupsWrapperNode(secretKey, null, options);
      const phone = new UserGroupsWrapperNode(secretKey, null, options);
      const authData = new Uint8Array(100).fill(1);
      const invitation = { name: 'Chess', authData, joinedAtSeconds: seconds, invitePending: true };
      laptop.setGroup({ pubkeyHex: GROUP, ...invitation });
      sync(laptop, phone);
      seconds += 100;
      // Accepting happens at +100 or at +200, and declining at +100. Both orders must keep the
      // group, so the later date alone can't decide between them.
      if (first === 'accept') laptop.acceptGroup(GROUP);
      phone.declineGroup(GROUP);
      expect(phone.getAllGroups()).toEqual([]);
      // The erasure is dated over 5 s after the invitation, so the phone ignores that invitation if it comes
      // again.
      expect(phone.getGroupErasedAt(GROUP)).toBeGreaterThan(invitation.joinedAtSeconds + 5);
      seconds += 100;
      if (first === 'decline') laptop.acceptGroup(GROUP);
      sync(phone, laptop);
      sync(laptop, phone);
      const group = { ...invitation, invitePending: false };
      expect(laptop.getAllGroups()).toMatchObject([group]);
      expect(phone.getAllGroups()).toMatchObject([group]);
      // Unlike `declineGroup`, `eraseGroup` on a device that knows of the acceptance removes the
      // group everywhere.
      phone.eraseGroup(GROUP);
      sync(phone, laptop);
      expect(laptop.getAllGroups()).toEqual([]);
    },
  );

  test.each(['removal before it', 'removal after it', 'invitation'])(
    'an invitation counts although the user has just left the group, of which another device knows only the %s',
    known => {
      const laptop = new UserGroupsWrapperNode(secretKey, null, options);
      const phone = new UserGroupsWrapperNode(secretKey, null, options);
      const group = { pubkeyHex: GROUP, name: 'Chess', authData: new Uint8Array(100).fill(1) };
      const adminKey = new Uint8Array(64).fill(2);
      laptop.setGroup({ ...group, joinedAtSeconds: seconds, secretKey: adminKey });
      sync(laptop, phone);
      seconds += 100;
      laptop.eraseGroup(GROUP);
      // Counted from the start of the test, the user leaves at +100, the removal is dated +102 and
      // the new invitation +104. The steps below vary when the phone learns of them: the removal
      // at +103, the invitation at +105, or the removal at +107. In every case the invitation is
      // newer than the removal and has to win.
      const removedAt = seconds + 2;
      const joinedAtSeconds = seconds + 4;
      seconds += 3;
      if (known === 'removal before it') phone.markGroupKicked(GROUP, removedAt);
      seconds += 2;
      if (known === 'invitation') phone.setGroup({ ...group, joinedAtSeconds });
      else laptop.setGroup({ ...group, joinedAtSeconds });
      seconds += 2;
      if (known === 'removal after it') phone.markGroupKicked(GROUP, removedAt);
      sync(laptop, phone);
      sync(phone, laptop);
      for (const device of [laptop, phone]) {
        // The admin key belonged to the first membership, so it must not reappear with the new
        // invitation.
        const expected = { ...group, joinedAtSeconds, kicked: false, secretKey: null };
        expect(device.getGroup(GROUP)).toMatchObject(expected);
      }
      expect(phone.acceptGroup(GROUP)).toMatchObject({ authData: group.authData, kicked: false });
      sync(phone, laptop);
      seconds += 20;
      laptop.eraseGroup(GROUP);
      sync(laptop, phone);
      expect(phone.getGroup(GROUP)).toBeNull();
    },
  );

  test('a removal from a group holds although another device receives an older invitation after it', () => {
    const laptop = new UserGroupsWrapperNode(secretKey, null, options);
    const phone = new UserGroupsWrapperNode(secretKey, null, options);
    const group = { pubkeyHex: GROUP, name: 'Chess', authData: new Uint8Array(100).fill(1) };
    laptop.setGroup({ ...group, joinedAtSeconds: seconds });
    sync(laptop, phone);
    // The invitation is dated +5 but saved at +20, and the removal is dated +10. What counts is
    // the date of the invitation and not when it was saved, so the removal holds, even though the
    // invitation brings an admin key.
    const joinedAtSeconds = seconds + 5;
    seconds += 10;
    phone.markGroupKicked(GROUP, seconds);
    seconds += 10;
    laptop.setGroup({ ...group, joinedAtSeconds, secretKey: new Uint8Array(64).fill(2) });
    sync(laptop, phone);
    sync(phone, laptop);
    for (const device of [laptop, phone]) expect(device.getGroup(GROUP)?.kicked).toBe(true);
  });

  test('creates a group whose id matches its secret key', () => {
    const groups = new UserGroupsWrapperNode(secretKey, null, options);
    const { pubkeyHex, secretKey: groupKey } = groups.createGroup();
    // The second half of the 64-byte secret key is the public key, and the group's id is `03` plus
    // that half in hex.
    expect(pubkeyHex).toBe(`03${toHex(groupKey!.subarray(32))}`);
    expect(groups.getGroup(pubkeyHex)?.secretKey).toEqual(groupKey);
  });

  test("finds communities by their address, with or without the server's key", () => {
    const groups = new UserGroupsWrapperNode(secretKey, null, options);
    const url = groups.buildFullUrlFromDetails(
      'http://community.example.org:8080',
      'Lounge',
      SERVER_KEY.toUpperCase(),
    );
    expect(url).toBe(`${ROOM}?public_key=${SERVER_KEY}`);
    groups.setCommunityByFullUrl(url, 2);
    // The record is found by the address without the server's key, so a caller that doesn't know
    // the key can look it up. Saving does need the key, as the error further down shows.
    expect(groups.getCommunityByFullUrl(ROOM)).toEqual({
      fullUrlWithPubkey: url,
      baseUrl: 'http://community.example.org:8080',
      roomCasePreserved: 'Lounge',
      pubkeyHex: SERVER_KEY,
      priority: 2,
    });
    // Upper and lower case count in the address, so `lounge` is another room than `Lounge`.
    expect(groups.getCommunityByFullUrl(ROOM.toLowerCase())).toBeNull();
    expect(() => groups.setCommunityByFullUrl(ROOM, 0)).toThrow('lacks');
    expect(() => groups.getCommunityByFullUrl('ftp://example.org/a')).toThrow('not the address');
    groups.eraseCommunityByFullUrl(url);
    expect(groups.getAllCommunities()).toEqual([]);
  });

  test('returns a legacy group as it was stored', () => {
    const groups = new UserGroupsWrapperNode(secretKey, null, options);
    const group = {
      pubkeyHex: ALICE,
      name: 'Old friends',
      priority: -1,
      members: [
        { pubkeyHex: BOB, isAdmin: true },
        { pubkeyHex: ALICE, isAdmin: false },
      ],
      disappearingTimerSeconds: 60,
      encPubkey: fromHex(SERVER_KEY),
      encSeckey: new Uint8Array(0),
      joinedAtSeconds: 12,
    };
    groups.setLegacyGroup(group);
    expect(groups.getAllLegacyGroups()).toEqual([group]);
    groups.eraseLegacyGroup(ALICE);
    expect(groups.getAllLegacyGroups()).toEqual([]);
  });
});

describe('the configuration object that stores which messages were read', () => {
  test('an earlier last read time never replaces a later one, whichever device it comes from', () => {
    const laptop = new ConvoInfoVolatileWrapperNode(secretKey, null, options);
    const phone = new ConvoInfoVolatileWrapperNode(secretKey, null, options);
    const now = seconds * 1000;
    laptop.set1o1(ALICE, { lastReadTsMs: now - 5000, forcedUnread: false });
    // The earlier time is ignored, but the unread mark from the same call is kept. The next call
    // is an hour ahead of the clock, and its time must not be stored either.
    laptop.set1o1(ALICE, { lastReadTsMs: now - 9000, forcedUnread: true });
    laptop.set1o1(ALICE, { lastReadTsMs: now + 3_600_000, forcedUnread: true });
    sync(laptop, new ConvoInfoVolatileWrapperNode(secretKey, null, options));
    seconds += 100;
    // The phone saves 100 s later but with an earlier read time, 8 s before `now` instead of 5 s.
    // The laptop keeps its time and its unread mark.
    phone.set1o1(ALICE, { lastReadTsMs: now - 8000, forcedUnread: false });
    sync(phone, laptop);
    const state = { pubkeyHex: ALICE, lastReadTsMs: now - 5000, forcedUnread: true };
    expect(laptop.get1o1(ALICE)).toEqual(state);
  });

  test('stores separate states for a contact and a legacy group with the same id', () => {
    const reading = new ConvoInfoVolatileWrapperNode(secretKey, null, options);
    const state = { lastReadTsMs: 5000, forcedUnread: true };
    const url = `${ROOM}?public_key=${SERVER_KEY}`;
    reading.set1o1(ALICE, state);
    // The two entries share an id, and the different time, 6000 instead of 5000, shows which one
    // is returned. Erasing the chat below must leave the legacy group in place.
    reading.setLegacyGroup(ALICE, { ...state, lastReadTsMs: 6000 });
    reading.setGroup(GROUP, state);
    reading.setCommunityByFullUrl(url, state);
    expect(reading.getAllLegacyGroups()).toMatchObject([{ pubkeyHex: ALICE, lastReadTsMs: 6000 }]);
    expect(reading.getAllGroups()).toEqual([{ pubkeyHex: GROUP, ...state }]);
    expect(reading.getCommunity(ROOM)).toMatchObject({ fullUrlWithPubkey: url, ...state });
    reading.erase1o1(ALICE);
    reading.eraseCommunityByFullUrl(ROOM);
    expect(reading.getAll1o1()).toEqual([]);
    expect(reading.getAllCommunities()).toEqual([]);
    expect(reading.getLegacyGroup(ALICE)).not.toBeNull();
  });
});
