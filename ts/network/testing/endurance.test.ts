/**
 * Clients send and read while one node in five fails. ENDURANCE_REQUESTS sets the total number of requests.
 */
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import sampleSize from 'lodash/sampleSize.js';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Fault } from '../../../devnet/faults';
import { type Network, startNetwork } from '../../../devnet/network';
import { runChild } from '../../node/testing/run_child';
import type { EndurancePlan, EnduranceReport } from './endurance_client';

/**
 * The total for all clients. With 300, each of the 3 clients gets 100: 50 to store and 50 to
 * retrieve. A client works in shares of 12.5 and 37.5, which its loops round up to 13 and 38.
 */
const REQUESTS = Number(process.env.ENDURANCE_REQUESTS ?? 300);
const CLIENTS = 3;
const NEW_FAILURES_AFTER = 500;
/**
 * By how many megabytes a client's memory may grow after the first quarter of its requests. More would be a
 * leak.
 */
const MOST_GROWTH = 10;

let network: Network;
let folder: string;
let failures: ReturnType<typeof setInterval>;
/**
 * Starts empty, so that `afterAll` also works if no client was started.
 */
let children: ChildProcess[] = [];

beforeAll(async () => {
  network = await startNetwork();
  folder = mkdtempSync(path.join(tmpdir(), 'zelto-endurance-'));
  // The interval first fires after its pause, so this call makes nodes fail from the beginning.
  letOthersFail();
  failures = setInterval(letOthersFail, NEW_FAILURES_AFTER);
});
afterAll(async () => {
  clearInterval(failures);
  // Clients still run here if the test timed out. For one that has exited, this does nothing.
  for (const child of children) child.kill();
  await network.stop();
  rmSync(folder, { recursive: true });
});

/**
 * Replaces all faults with new ones, so nodes from the previous round work again unless they are
 * drawn once more.
 */
function letOthersFail(): void {
  const ways: Partial<Fault>[] = [{ refuse: true }, { status: 500 }, { delayMs: 100 }];
  network.faults.clear();
  // `sampleSize` cuts off the fraction: of 12 nodes, 2 fail.
  for (const { key } of sampleSize(network.nodes, network.nodes.length / 5)) {
    for (const on of ['relay', 'storage']) {
      // Draws separately for each role, so a node can refuse connections as a relay and answer 500
      // as storage.
      network.faults.add({ at: key, on, ...ways[Math.floor(Math.random() * ways.length)] });
    }
  }
}

// The time limit grows with the number of requests: 90 seconds for 300.
test(
  'while nodes fail, loses no message, and every network request ends with a result or an error',
  async () => {
    const { deployment } = network;
    const plan = { deployment, clients: CLIENTS, requests: REQUESTS / CLIENTS } as EndurancePlan;
    // Must be written before the clients start, since they read it as soon as they load.
    writeFileSync(path.join(folder, 'plan.json'), JSON.stringify(plan));
    const numbers = Array.from({ length: CLIENTS }, (_, index) => index + 1);
    children = numbers.map(number =>
      runChild(new URL('./endurance_client.ts', import.meta.url), [folder, String(number)]),
    );
    // Listens in the same tick in which the processes start, so no exit is missed. A client that a
    // signal killed has the code null and fails the check below.
    const ends = await Promise.all(children.map(child => once(child, 'exit')));
    expect(ends.map(([code]) => code)).toEqual(numbers.map(() => 0));

    const reports = numbers.map((number): EnduranceReport => {
      return JSON.parse(readFileSync(path.join(folder, `done-${number}.json`), 'utf8'));
    });
    const sent = reports.flatMap(report => report.sent);
    // Clients count from 1 and reports from 0: a message to client 2 must be in `reports[1]`.
    const lost = sent.filter(({ to, hash }) => !reports[to - 1].received.includes(hash));
    if (process.env.ENDURANCE_REQUESTS) {
      console.log(sent.length, 'stored; failed, and memory:');
      console.table(
        reports.map(({ failed, memory }) => ({ ...failed, memory: memory.join(', ') })),
      );
    }
    expect(lost).toEqual([]);
    expect(reports.map(({ open }) => open)).toEqual(numbers.map(() => 0));
    for (const { memory } of reports) expect(memory[1]).toBeLessThan(memory[0] + MOST_GROWTH);
    // Failed stores are not in `sent`, so without this check the test would pass even if nothing
    // was stored. With 300 requests, more than 135 messages must be stored.
    expect(sent.length).toBeGreaterThan(0.9 * (REQUESTS / 2));
  },
  60_000 + 100 * REQUESTS,
);
