/**
 * Simulates a random history of a group. Two or three admins add, remove and rename members at the same time.
 * Some are offline for a while, and the swarm loses messages.
 */
import { toHex } from '../crypto/bytes';
import { accountIdOf } from '../crypto/ids';
import { keyPairOfSeed } from '../crypto/keys';
import { keysOpener } from '../group/keys_message';
import { MetaGroupWrapperNode } from '../group/meta_group';
import { Random } from './random';
import { settle } from './settle';
import { Swarm } from './swarm';

const PEOPLE = 6;
const STEPS = 35;
const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
/**
 * Longer than `MESSAGE_TTL`, so a key that was last used before such a gap need not be known in
 * the final check.
 */
const LONG_GAP = 26 * DAY;
const MESSAGE_TTL = 14 * DAY;
const START = 1.8e12;
const INFO = 13;
const MEMBERS = 14;
const KEYS = 12;

interface Person {
  id: string;
  secretKey: Uint8Array;
  openKeys: ReturnType<typeof keysOpener>;
}

interface World {
  random: Random;
  swarm: Swarm;
  now: number;
  group: { publicKey: Uint8Array; secretKey: Uint8Array };
  people: Person[];
  /** When each key was last used for a message. */
  usedKeys: Map<string, number>;
}

/**
 * Simulates a random history of a group, which is always the same for the same seed. Throws if the admins
 * disagree in the end or the wrong people have the key.
 */
export function runGroupSchedule(seed: number): void {
  // Everything random comes from this one generator, even the keys, so one more or one less draw
  // anywhere changes the rest of the history for a seed.
  const random = new Random(seed);
  const group = keyPairOfSeed(seedOf(random));
  const world: World = {
    random,
    group,
    swarm: new Swarm(() => world.now),
    now: START,
    people: Array.from({ length: PEOPLE }, () => makePerson(random, group.publicKey)),
    usedKeys: new Map(),
  };
  // The admins are the first two or three people and `member` is the last one, so the roles never
  // overlap.
  const admins = world.people
    .slice(0, random.pick([2, 3]))
    .map(person => new Device(world, person, true));
  const member = new Device(world, world.people[PEOPLE - 1], false);
  createGroup(admins);
  for (let step = 0; step < STEPS; step++) {
    // Admins are listed twice, so with two admins the member acts in one of five steps on average,
    // and with three in one of seven.
    random.pick([...admins, ...admins, member]).act();
    world.now += random.chance(0.02) ? LONG_GAP : random.pick([0, 1000, MINUTE, HOUR]);
  }
  settle(world, [...admins, member]);
  // Has the first admin's keys but no dump, so it must rebuild the group from what the swarm still
  // holds.
  const restored = new Device(world, admins[0].person, true);
  settle(world, [restored, ...admins, member]);
  checkOutcome(world, [restored, ...admins]);
}

/**
 * One device of one person. A restart replaces `group`, while the clock error and the read
 * positions stay.
 */
class Device {
  group: MetaGroupWrapperNode;
  private readonly clockError: number;
  private readonly readPositions = new Map<number, number>();
  private offlineSteps = 0;
  /**
   * Starts at 0, which is more than a day before `START`, so a device that has not polled yet does
   * so in its first `send`.
   */
  private lastPoll = 0;

  constructor(
    private readonly world: World,
    readonly person: Person,
    private readonly isAdmin: boolean,
  ) {
    // Must be set before `build`, because the clock of the new wrapper adds it to the time.
    this.clockError = world.random.pick([0, 0, 30_000, -2 * HOUR, 2 * HOUR]);
    this.group = this.build(null);
  }

  act(): void {
    const { random } = this.world;
    if (this.offlineSteps === 0 && random.chance(0.05)) {
      this.offlineSteps = 8;
    }
    // Going offline takes effect at once: the counter becomes 8 and drops to 7 in the same turn.
    // It counts the turns of this device, not the steps of the simulation.
    const isOnline = this.offlineSteps === 0;
    this.offlineSteps = Math.max(this.offlineSteps - 1, 0);
    // Repeated entries are more likely. An online admin picks from ten, so it removes members in
    // two of ten turns. A member who is offline can only restart.
    const edits = this.isAdmin ? [this.add, this.remove, this.remove, this.rename] : [];
    const exchanges = isOnline ? [this.poll, this.poll, this.push, this.push, this.send] : [];
    random.pick([...edits, ...exchanges, this.restart]).call(this);
  }

  /** Adds a member in the same way as the application. */
  add(): void {
    const { random, people } = this.world;
    const strangers = people.filter(({ id }) => !this.group.memberGet(id));
    if (strangers.length > 0) {
      const { id } = random.pick(strangers);
      this.group.memberConstructAndSet(id);
      this.group.memberSetInviteSent(id);
      // Comes after the person is in the member list, because `checkReaders` requires that the
      // pushed keys can be opened by all listed members who are not removed.
      this.group.keyRekey();
    }
  }

  /**
   * Returns whether a push was needed at the start, not whether one is still needed. The limit of
   * 20 rounds ends the loop if the need never goes away.
   */
  pushAll(): boolean {
    const needed = this.group.needsPush();
    for (let i = 0; this.group.needsPush() && i < 20; i++) {
      this.store(0);
    }
    return needed;
  }

  readAll(): void {
    this.world.swarm.prolong(this.group.activeHashes());
    this.readPositions.clear();
    this.read(0);
  }

  describe(): string {
    const { group } = this;
    // Contains only the first key. `checkOutcome` tests separately whether the other keys that are
    // still needed are known.
    return JSON.stringify([group.infoGet(), group.memberGetAll(), group.keyGetAll().map(toHex)[0]]);
  }

  private remove(): void {
    const { random } = this.world;
    // Admins are never removed, so every admin device can keep acting until the end.
    const others = this.group.memberGetAll().filter(({ pubkeyHex }) => !this.isAnAdmin(pubkeyHex));
    const leaving = random.shuffle(others.map(({ pubkeyHex }) => pubkeyHex)).slice(0, 3);
    this.group.membersMarkPendingRemoval(leaving, false);
    // Otherwise the members are only marked. A later removal then erases them too, since it takes
    // all pending ones and not just those in `leaving`.
    if (random.chance(0.7)) {
      const marked = this.group.memberGetAllPendingRemovals().map(({ pubkeyHex }) => pubkeyHex);
      this.group.memberEraseAndRekey(marked);
    }
  }

  private rename(): void {
    this.group.infoSet({ ...this.group.infoGet(), name: `name ${this.world.random.below(1000)}` });
  }

  /** Polls first if the last poll was long ago, like the application. */
  private send(): void {
    if (this.world.now - this.lastPoll > DAY) {
      this.poll();
    }
    // If all devices are offline for long, the swarm loses the group's keys. Only admins can store them
    // again, so messages of other members may be unreadable then.
    const canBeRead = this.isAdmin || this.world.now < START + LONG_GAP;
    if (this.group.keyGetAll().length > 0 && canBeRead) {
      // Uses the simulation's time without this device's clock error, because `checkOutcome`
      // compares it with `world.now`.
      this.world.usedKeys.set(this.group.keyGetEncryptionKeyHex(), this.world.now);
    }
  }

  private poll(): void {
    this.lastPoll = this.world.now;
    this.world.swarm.prolong(this.group.activeHashes());
    this.read(0.1);
  }

  private push(): void {
    if (this.group.needsPush()) {
      this.store(0.1);
    }
  }

  private restart(): void {
    // The read positions are kept, so what was merged before has to survive in the dump.
    this.group = this.build(this.group.metaDump());
  }

  private read(lossRate: number): void {
    const { random, swarm } = this.world;
    const take = (namespace: number) => {
      const found = swarm.retrieve(namespace, this.readPositions.get(namespace));
      // Taken from everything found, so lost messages are skipped as well. An empty result sets
      // the position back to 0, and a later read can find them again.
      this.readPositions.set(namespace, found.at(-1)?.position ?? 0);
      return random.shuffle(found.filter(() => !random.chance(lossRate)));
    };
    const [groupInfo, groupMember, groupKeys] = [INFO, MEMBERS, KEYS].map(take);
    this.group.metaMerge({ groupInfo, groupMember, groupKeys });
  }

  private store(lossRate: number): void {
    const { random, swarm } = this.world;
    const { groupInfo, groupMember, groupKeys } = this.group.push();
    const save = (namespace: number, messages: Uint8Array[]) => {
      // Read before storing, so that a loss only hits messages that are new in the swarm and not a
      // copy that was already there.
      const known = swarm.retrieve(namespace).map(({ hash }) => hash);
      const hashes = messages.map(data => swarm.store(namespace, data));
      swarm.delete(hashes.filter(hash => !known.includes(hash) && random.chance(lossRate)));
      // Includes the lost messages, so the device confirms them as if they were stored.
      return hashes;
    };
    if (groupKeys) {
      this.checkReaders(groupKeys.data);
      save(KEYS, [groupKeys.data]);
    }
    const confirms = [groupInfo, groupMember].map(pushed => {
      const hashes = pushed && save(pushed.namespace, pushed.data);
      // The replaced messages go only after the new ones are stored.
      swarm.delete(pushed?.hashes ?? []);
      return pushed && hashes && { seqno: pushed.seqno, hashes };
    });
    // Without the confirmation, the device does not learn that its messages arrived. A rate of 0
    // always confirms.
    if (!random.chance(lossRate)) {
      this.group.metaConfirmPushed({ groupInfo: confirms[0], groupMember: confirms[1] });
    }
  }

  /**
   * Throws unless the keys in the message can be read by all members whom this admin has not removed, and by
   * nobody else.
   */
  private checkReaders(message: Uint8Array): void {
    for (const { id, openKeys } of this.world.people) {
      const status = this.group.memberGet(id)?.memberStatus;
      // Judged by what this admin knows now. Someone whom another admin has just added is still a
      // stranger here and must not be able to open the message.
      const shouldRead = status !== undefined && !status.startsWith('REMOVED');
      if (shouldRead !== canOpen(() => openKeys(message))) {
        throw new Error(`a new key reached the wrong people: ${status}`);
      }
    }
  }

  private isAnAdmin(id: string): boolean {
    return this.group.memberGet(id)?.nominatedAdmin ?? false;
  }

  private build(metaDumped: Uint8Array | null): MetaGroupWrapperNode {
    const { publicKey, secretKey } = this.world.group;
    return new MetaGroupWrapperNode(
      {
        groupEd25519Pubkey: publicKey,
        groupEd25519Secretkey: this.isAdmin ? secretKey : null,
        userEd25519Secretkey: this.person.secretKey,
        metaDumped,
      },
      { now: () => this.world.now + this.clockError, makeKey: () => seedOf(this.world.random) },
    );
  }
}

function makePerson(random: Random, groupKey: Uint8Array): Person {
  const { publicKey, secretKey } = keyPairOfSeed(seedOf(random));
  // Has no group secret even for admins, so `openKeys` tests what a person can read with their own
  // key alone.
  const identity = { publicKey: groupKey, secretKey: null, userSecretKey: secretKey };
  return { id: accountIdOf(publicKey), secretKey, openKeys: keysOpener(identity) };
}

function createGroup(admins: Device[]): void {
  const [creator, ...others] = admins;
  creator.group.infoSet({ name: 'group' });
  for (const { person } of admins) {
    creator.group.memberConstructAndSet(person.id);
    creator.group.memberSetPromotionAccepted(person.id);
  }
  // Follows the member edits so that the first key reaches all admins. The others then read
  // without loss and start from the same state.
  creator.group.keyRekey();
  creator.pushAll();
  for (const device of others) {
    device.readAll();
  }
}

function checkOutcome(world: World, admins: Device[]): void {
  // The restored device comes first, so the others are compared with what could be rebuilt from
  // the swarm.
  const states = admins.map(device => device.describe());
  if (states.some(state => state !== states[0])) {
    throw new Error(`the admins disagree:\n${states.join('\n')}`);
  }
  const needed = [...world.usedKeys]
    .filter(([, time]) => time > world.now - MESSAGE_TTL)
    .map(([key]) => key);
  for (const { group } of admins) {
    const known = group.keyGetAll().map(toHex);
    if (needed.some(key => !known.includes(key))) {
      throw new Error('an admin cannot read all messages');
    }
  }
  const [key] = admins[0].group.keyGetAll();
  for (const person of world.people) {
    // Even admins get a device without the group secret and without a dump here, so it can know
    // only what the swarm offers to a plain member.
    const newcomer = new Device(world, person, false);
    newcomer.readAll();
    const status = admins[0].group.memberGet(person.id)?.memberStatus;
    const canRead = newcomer.group.keyGetAll().some(known => toHex(known) === toHex(key));
    const isMember = status !== undefined && !status.startsWith('REMOVED');
    // Members must read the current key, and people who are not listed must not. Someone listed as
    // removed passes either way, because the removal may still be pending without a new key.
    if (isMember !== canRead && (isMember || status === undefined)) {
      throw new Error(`${status ?? 'nobody'} ${canRead ? 'reads' : 'cannot read'} the current key`);
    }
    if (isMember && newcomer.describe() !== states[0]) {
      throw new Error('a member sees another group than its admins');
    }
  }
}

function canOpen(open: () => unknown): boolean {
  try {
    open();
    return true;
  } catch {
    return false;
  }
}

function seedOf(random: Random): Uint8Array {
  return Uint8Array.from({ length: 32 }, () => random.below(256));
}
