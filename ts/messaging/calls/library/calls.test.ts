/**
 * Simulates calls on a network that delays and reorders signals. In the end both sides must agree whether
 * they are in a call.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Device, makeRandom, makeWorld, type World } from './testing/people';

/**
 * Must be a number from 1 up, because the loop over the seeds compares against it.
 */
const RUNS = Number(process.env.CALL_RUNS ?? 60);

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Counts each device that has a current call, whoever is at the other end. 'any' skips the check
 * where random timing decides the number.
 */
interface Outcome {
  /** How many devices of Ada and of Bo are in the call at the end. */
  talking: [number, number];
  /** Missed calls on each of Bo's devices. */
  missed: [number, number] | 'any';
}

interface Case {
  name: string;
  play: (world: World, ada: Device[], bo: Device[]) => Promise<void> | void;
  outcome: Outcome;
}

/**
 * The async variant also lets promises settle between timers, which the chains of awaits in
 * `Calls` need to make progress.
 */
const pause = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/**
 * Does nothing without a call, and `Calls.accept` ignores one that is not ringing, so a case may
 * try this on both sides.
 */
const accept = ({ calls }: Device) => calls.current && calls.accept(calls.current);
const end = ({ calls }: Device) => calls.current && calls.end(calls.current, 'hungUpHere');

const CASES: Case[] = [
  {
    name: 'one of two devices answers',
    async play(_, [ada], [phone]) {
      ada.calls.start('bo', false);
      await pause(8000);
      accept(phone);
    },
    outcome: { talking: [1, 1], missed: [0, 0] },
  },
  {
    name: 'both devices answer',
    async play({ random }, [ada], [phone, laptop]) {
      ada.calls.start('bo', false);
      await pause(8000);
      accept(phone);
      await pause(random() * 500);
      // If the laptop has not yet heard of the phone's choice, both answer. Ada takes the first
      // answer, and her "accepted" hang-up ends the call on the device that is still connecting.
      accept(laptop);
    },
    outcome: { talking: [1, 1], missed: [0, 0] },
  },
  {
    name: 'both people call at once',
    async play({ random }, [ada], [bo]) {
      ada.calls.start('bo', false);
      // When both offers are out and cross, the larger id wins: with 7 for Ada and 5 for Bo, Bo's
      // device drops its own call and answers hers.
      await pause(random() * 3000);
      // If Ada's call is ringing already, Bo can't start a call of his own, and accepts hers.
      if (!bo.calls.start('ada', false)) accept(bo);
    },
    outcome: { talking: [1, 1], missed: 'any' },
  },
  {
    name: 'the caller hangs up while the call begins',
    async play({ random }, [ada]) {
      ada.calls.start('bo', false);
      // The end may fall before the offer exists, when no hang-up is sent, or after it, when the
      // hang-up may overtake the offer and wait in `EarlySignals`.
      await pause(random() * 1500);
      end(ada);
    },
    outcome: { talking: [0, 0], missed: 'any' },
  },
  {
    name: 'somebody hangs up while the call connects',
    async play({ random }, [ada], [bo]) {
      ada.calls.start('bo', false);
      await pause(8000);
      accept(bo);
      await pause(random() * 4000);
      end(random() < 0.5 ? ada : bo);
    },
    outcome: { talking: [0, 0], missed: [0, 0] },
  },
  {
    name: 'the call is declined',
    async play(_, [ada], [phone]) {
      ada.calls.start('bo', false);
      await pause(8000);
      phone.calls.decline(phone.calls.current!);
    },
    outcome: { talking: [0, 0], missed: [1, 0] },
  },
  {
    name: 'nobody answers',
    // Needs no further step: the ringing limit of 90 seconds runs out during the pause after
    // `play`.
    play: (_, [ada]) => void ada.calls.start('bo', false),
    outcome: { talking: [0, 0], missed: [1, 1] },
  },
  {
    name: 'one of two devices is busy',
    async play({ devices }, [ada], [phone]) {
      devices.find(({ person }) => person === 'cy')!.calls.start('bo', false);
      await pause(8000);
      accept(phone);
      await pause(8000);
      // The phone is talking to Cy and replies "busy", which ends Ada's attempt on all devices.
      // Bo's count of 1 is the call with Cy.
      ada.calls.start('bo', false);
    },
    outcome: { talking: [0, 1], missed: 'any' },
  },
  {
    name: 'both people call at once, and an offer is lost',
    async play(world, [ada], [bo]) {
      let offers = 0;
      // The counter advances for offers alone, so other signals don't use up the single loss.
      world.loses = ({ type }) => type === 'offer' && ++offers === 1;
      ada.calls.start('bo', false);
      await pause(world.random() * 3000);
      if (!bo.calls.start('ada', false)) accept(bo);
      await pause(8000);
      // One of the two offers was lost. The other one rings if it arrives after its receiver's own call has
      // failed, so accept it.
      accept(ada);
      accept(bo);
    },
    outcome: { talking: [1, 1], missed: 'any' },
  },
  {
    name: 'the answer is lost',
    async play(world, [ada], [phone]) {
      // The phone fails after 45 seconds of connecting at the latest, and its hang-up then ends
      // the call for Ada, who is still offering.
      world.loses = ({ type }) => type === 'answer';
      ada.calls.start('bo', false);
      await pause(8000);
      accept(phone);
    },
    outcome: { talking: [0, 0], missed: [0, 0] },
  },
  {
    name: 'the caller tries again at once',
    async play({ random }, [ada], [phone]) {
      ada.calls.start('bo', false);
      await pause(random() * 6000);
      end(ada);
      // `end` clears `current` synchronously, so this starts a call with a new id. If its offer
      // arrives while the first call still rings, `settle` ends the old one as "replaced".
      ada.calls.start('bo', false);
      await pause(8000);
      accept(phone);
    },
    outcome: { talking: [1, 1], missed: 'any' },
  },
  {
    name: 'somebody hangs up because the sound has died, and calls again',
    async play(world, [ada], [phone]) {
      ada.calls.start('bo', false);
      await pause(8000);
      accept(phone);
      await pause(8000);
      const [first, second] = world.random() < 0.5 ? [ada, phone] : [phone, ada];
      world.isCut = true;
      end(first);
      await pause(4000);
      world.isCut = false;
      // The other device may still hold the old call. `settle` gives it up for the newer offer if
      // it is reconnecting or a hang-up was noted.
      first.calls.start(second.person, false);
      await pause(8000);
      accept(second);
    },
    outcome: { talking: [1, 1], missed: [0, 0] },
  },
];

test.each(CASES)(
  'both people see the same state of the call if $name',
  async ({ play, outcome }) => {
    for (let seed = 1; seed <= RUNS; seed++) {
      const random = makeRandom(seed);
      // Makes call ids repeatable per seed, since crossing calls are decided by comparing them. A
      // draw of 0.75 gives 250000000000000, and draws below 0.5 give negative ids. `BigInt` throws
      // on fractions, hence the rounding.
      vi.spyOn(crypto, 'getRandomValues').mockImplementation(array => {
        (array as unknown as BigInt64Array)[0] = BigInt(Math.floor((random() - 0.5) * 1e15));
        return array;
      });
      const world = makeWorld(random, { ada: 2, bo: 2, cy: 1 });
      const ada = world.devices.filter(({ person }) => person === 'ada');
      const bo = world.devices.filter(({ person }) => person === 'bo');
      await play(world, ada, bo);
      // Longer than ringing, connecting and a break at their limits together: 90 + 45 + 45 = 180
      // seconds.
      await pause(200_000);

      const talking = [ada, bo].map(devices => devices.filter(({ calls }) => calls.current));
      const ids = new Set(talking.flat().map(({ calls }) => calls.current!.id));
      const states = new Set(talking.flat().map(({ calls }) => calls.current!.state));
      // The seed is part of the compared object so that a failure shows which run to repeat. Two
      // ids would mean that the sides are in different calls.
      const seen = { seed, talking: talking.map(({ length }) => length), ids: ids.size };
      // Looks at Bo, because Ada has no call in the case where he talks to Cy.
      const isCall = outcome.talking[1] > 0;
      expect(seen).toEqual({ seed, talking: outcome.talking, ids: isCall ? 1 : 0 });
      expect(world.heardTooEarly).toEqual([]);
      expect([...states]).toEqual(isCall ? ['accepted'] : []);
      if (outcome.missed !== 'any') {
        expect({ seed, missed: bo.map(({ missed }) => missed.length) }).toEqual({
          seed,
          missed: outcome.missed,
        });
      }
    }
  },
);

test('a call stops ringing when the computer wakes up after the caller has given up', async () => {
  const { devices } = makeWorld(makeRandom(1), { ada: 1, bo: 1 });
  const [ada, bo] = devices;
  ada.calls.start('bo', false);
  await pause(8000);
  expect(bo.calls.current?.state).toBe('ringing');
  // Moves the clock without firing timers, like a sleeping computer. The next check, at most a
  // second later, finds the 90 seconds exceeded.
  vi.setSystemTime(Date.now() + 3_600_000);
  await pause(1000);
  expect(bo.calls.current).toBeUndefined();
  expect(bo.missed).toHaveLength(1);
});
