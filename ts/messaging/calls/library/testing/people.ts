/** Simulates people with several devices, on a network that delays messages and changes their order. */
import { Calls } from '../calls';
import type { Connection, ConnectionEvents, Signal } from '../signals';

export interface Device {
  person: string;
  calls: Calls;
  /** Ids of missed calls. */
  missed: bigint[];
  isBlocking: boolean;
}

export interface World {
  devices: Device[];
  random: () => number;
  /** Returns true for signals that get lost. */
  loses: (signal: Signal) => boolean;
  /** True if connections carry nothing, which the browsers have not noticed yet. */
  isCut: boolean;
  /**
   * The ids of calls whose connection received data of the caller while the call was still ringing. There
   * must be none.
   */
  heardTooEarly: bigint[];
}

const CONNECTING_MS = 200;
const CLOSING_MS = 4;
const LONGEST_WAY = 3000;

/** Returns a generator of random numbers. With the same seed, it returns the same numbers. */
export function makeRandom(seed: number): () => number {
  let state = seed * 7919 + 1;
  return () => {
    state = (state * 16_807) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

export function makeWorld(random: () => number, people: Record<string, number>): World {
  const world: World = { devices: [], random, loses: () => false, isCut: false, heardTooEarly: [] };
  const connections: FakeConnection[] = [];
  const tell = (person: string, but: Device, act: (device: Device) => void) => {
    for (const device of world.devices) {
      if (device.person !== person || device === but) continue;
      setTimeout(() => act(device), 50 + random() * LONGEST_WAY);
    }
  };
  const addDevice = (person: string) => {
    const missed: bigint[] = [];
    const declined = new Set<bigint>();
    const calls = new Calls({
      async connect(call, events) {
        await wait(20 + random() * 300);
        return new FakeConnection(world, connections, events, () => {
          if (call.state === 'ringing') world.heardTooEarly.push(call.id);
        });
      },
      async send(peer, callId, signal, isWanted = () => true) {
        await wait(random() * 300);
        if (!isWanted() || world.loses(signal)) return false;
        const sentAt = Date.now();
        tell(peer, device, other => other.calls.receive(person, callId, signal, sentAt));
        await wait(random() * 300);
        return true;
      },
      tellOurDevices: (_, callId, choice) =>
        tell(person, device, other => other.calls.receiveFromOurselves(callId, choice)),
      async mayRing() {
        await wait(random() * 20);
        return !device.isBlocking;
      },
      changed(call) {
        const isTaken = /Elsewhere$/.test(call.endReason ?? '');
        if (call.isOver && call.isIncoming && call.choice !== 'accepted' && !isTaken) {
          missed.push(call.id);
          if (call.choice === 'declined') declined.add(call.id);
        }
      },
      async missed(call) {
        missed.push(call.id);
      },
      takenElsewhere(callId) {
        if (declined.has(callId) || !missed.includes(callId)) return;
        missed.splice(missed.indexOf(callId), 1);
      },
      now: () => Date.now(),
    });
    const device: Device = { person, calls, missed, isBlocking: false };
    world.devices.push(device);
  };
  for (const [person, count] of Object.entries(people)) {
    for (let index = 0; index < count; index++) addDevice(person);
  }
  return world;
}

/** A simulated connection. It connects when the answer arrives, if the other end is still open. */
class FakeConnection implements Connection {
  private partner?: FakeConnection;
  private isClosed = false;

  constructor(
    private readonly world: World,
    private readonly all: FakeConnection[],
    private readonly events: ConnectionEvents,
    private readonly noteContact: () => void,
  ) {
    all.push(this);
  }

  async prepareOffer(): Promise<void> {}

  async prepareRelay(): Promise<void> {}

  async prepareAnswer(): Promise<void> {
    this.noteContact();
  }

  describe(): Uint8Array {
    this.events.updates([new Uint8Array()]);
    return new Uint8Array([this.all.indexOf(this)]);
  }

  async takeAnswer([index]: Uint8Array): Promise<void> {
    const partner = this.all[index];
    await wait(CONNECTING_MS);
    if (this.isClosed || partner.isClosed) return;
    this.partner = partner;
    partner.partner = this;
    this.events.stands();
    partner.events.stands();
  }

  async takeUpdate(): Promise<void> {
    this.noteContact();
  }

  close(): void {
    this.isClosed = true;
    const { partner, world } = this;
    if (!partner || partner.isClosed || world.isCut) return;
    setTimeout(() => partner.events.closed(), CLOSING_MS);
  }
}

const wait = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms));
