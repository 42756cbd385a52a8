/**
 * Simulates a random history of an account. Three devices with different clocks add, edit and erase records,
 * and the swarm misses, repeats, loses and expires messages. For each change we know which earlier ones the
 * device knew. The expected result follows from that.
 */
import { ConfigObject } from '../config/config_object';
import { findField } from '../config/record';
import { numberValue, readNumber, valueIn } from '../config/values';
import { derive } from '../crypto/keys';
import type { ConfigConfirm } from '../types';
import { Random } from './random';
import { settle } from './settle';
import { type StoredMessage, Swarm } from './swarm';

const NAMESPACE = 3;
const DEVICES = 3;
const KEYS = ['a', 'b', 'c', 'd'];
const FIELDS = [1, 2, 3];
const STEPS = 60;
const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const BUCKET_SECRET = new Uint8Array(32);
/** A byte for each record key. Records with the same first bits share a message. */
let places: Map<string, number> | null = null;

interface Event {
  id: number;
  kind: 'add' | 'edit' | 'erase';
  key: string;
  fields: number[];
  /** The earlier events for this key that the device knew when it made this one, with one bit for each. */
  knows: bigint;
}

type Knowledge = Map<string, bigint>;

interface World {
  random: Random;
  swarm: Swarm;
  now: number;
  events: Event[];
  /**
   * If true, the nodes sometimes return messages that were already replaced. If false, they sometimes lose
   * new messages. With both at once, a returned message could hide the loss of a new one with the same
   * content.
   */
  isRepeating: boolean;
  replaced: StoredMessage[];
  knowledgeIn: Map<string, Knowledge>;
  /** The fields that a new device keeps in its first merge. With 0, it also keeps its deletions. */
  decisions: number[];
  limits: { bucketBytes: number; traces: number };
}

/**
 * Simulates a random history of an account, which is always the same for the same seed. Throws if the devices
 * have different records in the end.
 */
export function runSchedule(seed: number): void {
  const random = new Random(seed);
  const world: World = {
    random,
    swarm: new Swarm(() => world.now),
    now: 1.8e12,
    events: [],
    isRepeating: random.chance(0.5),
    replaced: [],
    knowledgeIn: new Map(),
    limits: { bucketBytes: random.pick([90, 200, 16_000]), traces: random.pick([1, 2, 100]) },
    decisions: random.pick([[], [1], [0, ...FIELDS]]),
  };
  const devices = Array.from({ length: DEVICES }, () => new Device(world));
  for (let step = 0; step < STEPS; step++) {
    random.pick(devices).act();
    world.now += random.pick([0, 1000, 5000, MINUTE, HOUR]);
    if (random.chance(0.02)) {
      world.now += 26 * DAY;
    }
  }
  settle(world, devices);
  const restored = new Device(world);
  restored.readAll();
  checkAgreement([...devices, restored]);
  checkOutcome(world, devices[0]);
}

class Device {
  object: ConfigObject;
  /** The application's database, which is updated some time after a merge. */
  private readonly database = new Map<string, Map<number, number>>();
  private lagsSince = 0;
  private readonly clockError: number;
  private readPosition = 0;
  private readonly knowledge: Knowledge = new Map();
  private readonly lateConfirms: ConfigConfirm[] = [];

  constructor(private readonly world: World) {
    this.clockError = world.random.pick([0, 0, 30_000, -2 * HOUR, 2 * HOUR]);
    this.object = this.build(null);
  }

  act(): void {
    const { random } = this.world;
    if (this.now() - this.lagsSince > MINUTE / 2 || random.chance(0.3)) {
      this.catchUp();
    }
    const { add, edit, saveAgain, erase, poll, push, restart } = this;
    const actions = [add, edit, edit, edit, saveAgain, erase, poll, poll, poll, push, push, push];
    random.pick([...actions, restart]).call(this);
  }

  readAll(): void {
    this.world.swarm.prolong(this.object.activeHashes());
    this.merge(this.world.swarm.retrieve(NAMESPACE));
    this.catchUp();
  }

  pushAll(): boolean {
    const needed = this.object.needsPush();
    while (this.object.needsPush()) {
      const { seqno, hashes } = this.store(false);
      this.object.confirmPushed({ seqno, hashes });
    }
    return needed;
  }

  describe(): string {
    return JSON.stringify(
      this.object
        .entries()
        .map(([key, { fields }]) => [
          key,
          fields.map(({ number, date, value }) => [number, date, readNumber(value)]),
        ]),
    );
  }

  private add(): void {
    const key = this.world.random.pick(KEYS);
    if (!this.database.has(key) && !this.object.get(key)) {
      const { id } = this.note('add', key, FIELDS);
      this.database.set(key, new Map(FIELDS.map(field => [field, id])));
      this.save(key);
    }
  }

  private edit(): void {
    const key = this.pickKnown();
    if (key && this.object.get(key)) {
      const field = this.world.random.pick(FIELDS);
      this.database.get(key)!.set(field, this.note('edit', key, [field]).id);
      this.save(key);
    }
  }

  /**
   * Saves a record without a change, as the application does whenever it saves a conversation. If the
   * application's database does not contain a merged record yet, this saves an empty one.
   */
  private saveAgain(): void {
    const key = this.world.random.pick(KEYS);
    if (this.database.has(key) || this.object.get(key)) {
      this.save(key);
    }
  }

  private erase(): void {
    const key = this.pickKnown();
    if (key) {
      if (this.object.get(key)) {
        this.note('erase', key, []);
      }
      this.database.delete(key);
      this.object.erase(key);
    }
  }

  /** Polls the swarm. First copies the result of the last merge to the database, as the application does. */
  private poll(): void {
    this.catchUp();
    const { random, swarm, replaced } = this.world;
    swarm.prolong(this.object.activeHashes());
    if (random.chance(0.05)) {
      this.readPosition = 0;
    }
    const found = swarm.retrieve(NAMESPACE, this.readPosition);
    const seen = found.filter(() => !random.chance(0.1));
    this.readPosition = found.at(-1)?.position ?? this.readPosition;
    const repeated = random
      .shuffle(replaced.filter(({ expiresAt }) => expiresAt > this.world.now))
      .slice(0, random.below(3));
    this.merge(random.shuffle([...seen, ...repeated]));
  }

  private push(): void {
    const { random } = this.world;
    this.lateConfirms.splice(0).forEach(confirm => void this.object.confirmPushed(confirm));
    if (this.object.needsPush()) {
      const confirm = this.store(true);
      const fate = random.next();
      if (fate < 0.6) {
        this.object.confirmPushed(confirm);
      } else if (fate < 0.8) {
        this.lateConfirms.push(confirm);
      }
    }
  }

  private restart(): void {
    this.object = this.build(this.object.toDump());
    this.lateConfirms.length = 0;
  }

  private store(mayLose: boolean): ConfigConfirm {
    const { random, swarm } = this.world;
    const { data, seqno, hashes: replaced } = this.object.push();
    const hashes = data.map(message => swarm.store(NAMESPACE, message));
    const areNew = hashes.every(hash => !this.world.knowledgeIn.has(hash));
    data.forEach((message, i) => void this.noteKnowledgeIn(hashes[i], message));
    if (this.world.isRepeating) {
      const old = swarm.retrieve(NAMESPACE).filter(({ hash }) => replaced.includes(hash));
      this.world.replaced.push(...old);
    } else if (mayLose && areNew && random.chance(0.15)) {
      swarm.delete(hashes);
    }
    swarm.delete(replaced);
    return { seqno, hashes };
  }

  private merge(messages: StoredMessage[]): void {
    if (messages.length === 0) return;
    const before = this.describe();
    this.object.merge(messages);
    for (const { hash } of messages) {
      for (const [key, known] of this.world.knowledgeIn.get(hash)!) {
        this.knowledge.set(key, (this.knowledge.get(key) ?? 0n) | known);
      }
    }
    if (before !== this.describe()) {
      this.lagsSince = Math.min(this.lagsSince, this.now());
    }
  }

  /**
   * Updates the database as the application does after a merge: copies all records of the object to it, and
   * deletes those that the object no longer has.
   */
  private catchUp(): void {
    for (const key of this.database.keys()) {
      if (!this.object.get(key)) {
        this.database.delete(key);
        this.object.erase(key);
      }
    }
    for (const [key, record] of this.object.entries()) {
      const values = FIELDS.map(field => [field, readNumber(valueIn(record, field))] as const);
      if (values.some(([field, value]) => this.database.get(key)?.get(field) !== value)) {
        this.database.set(key, new Map(values));
        this.save(key);
      }
    }
    this.lagsSince = Number.POSITIVE_INFINITY;
  }

  private save(key: string): void {
    const values = this.database.get(key);
    this.object.save(
      key,
      FIELDS.map(field => ({ field, value: numberValue(values?.get(field)) })),
    );
  }

  private pickKnown(): string | undefined {
    return this.world.random.pick([...this.database.keys()]);
  }

  private note(kind: Event['kind'], key: string, fields: number[]): Event {
    const { events } = this.world;
    const knows = this.knowledge.get(key) ?? 0n;
    const event = { id: events.length + 1, kind, key, fields, knows };
    events.push(event);
    this.knowledge.set(key, knows | bitOf(event));
    return event;
  }

  private noteKnowledgeIn(hash: string, [bits, index]: Uint8Array): void {
    const known = this.world.knowledgeIn.get(hash) ?? new Map<string, bigint>();
    for (const [key, events] of this.knowledge) {
      if (placeOf(key) >> (8 - bits) === index) {
        known.set(key, (known.get(key) ?? 0n) | events);
      }
    }
    this.world.knowledgeIn.set(hash, known);
  }

  private now(): number {
    return this.world.now + this.clockError;
  }

  private build(dump: Uint8Array | null): ConfigObject {
    return new ConfigObject(
      {
        namespace: NAMESPACE,
        bucketSecret: BUCKET_SECRET,
        seal: content => content,
        open: content => ({ content, isReadableByAll: true }),
        mayPush: () => true,
        isMirrored: () => true,
        isDecision: ({ number }) => this.world.decisions.includes(number),
        now: () => this.now(),
        limits: this.world.limits,
      },
      dump,
    );
  }
}

function checkAgreement(devices: Device[]): void {
  const states = devices.map(device => device.describe());
  if (states.some(state => state !== states[0])) {
    throw new Error(`the devices disagree:\n${states.join('\n')}`);
  }
  if (devices.some(device => device.object.needsPush())) {
    throw new Error('a device still needs a push');
  }
}

function checkOutcome({ events, limits }: World, device: Device): void {
  for (const key of KEYS) {
    const about = events.filter(event => event.key === key);
    const adds = about.filter(event => event.kind === 'add');
    const erases = about.filter(event => event.kind === 'erase');
    const record = device.object.get(key);
    const isSafe = adds.some(add => erases.every(erase => knows(add, erase)));
    const isErased = erases.some(erase => adds.every(add => knows(erase, add)));
    if (!record && isSafe && limits.traces === 100) {
      throw new Error(`"${key}" was added and is lost`);
    }
    if (record && (isErased || adds.length === 0)) {
      throw new Error(`"${key}" was deleted and is back`);
    }
    for (const field of record ? FIELDS : []) {
      const writer = events[readNumber(findField(record!, field)?.value ?? new Uint8Array()) - 1];
      const later = about.find(event => event.fields.includes(field) && knows(event, writer));
      if (!writer || (later && isSafe)) {
        throw new Error(`field ${field} of "${key}" went back from ${later?.id} to ${writer?.id}`);
      }
    }
  }
}

function knows(event: Event, earlier: Event | undefined): boolean {
  return !!earlier && (event.knows & bitOf(earlier)) !== 0n;
}

function bitOf({ id }: Event): bigint {
  return 1n << BigInt(id);
}

function placeOf(key: string): number {
  places ??= new Map(KEYS.map(each => [each, derive(BUCKET_SECRET, 'bucket', each)[0]]));
  return places.get(key)!;
}
