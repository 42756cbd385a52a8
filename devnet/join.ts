/**
 * Lets applications on this machine share one network. They find it through the deployment record in its
 * folder, which contains the addresses and keys of all servers. Each application keeps a connection to the
 * network open, so that the network can end soon after its last user has left.
 *
 * Don't import the network itself here: applications load this file when they start.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { closeSync, mkdirSync, openSync, readFileSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { homedir } from 'node:os';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { Deployment } from './deployment';

const START_TIMEOUT_MS = 10_000;
const ANSWER_TIMEOUT_MS = 1_000;
const RETRY_MS = 50;
const RECORD = 'deployment.json';
const LOG = 'devnet.log';

export interface Membership {
  deployment: Deployment;
  leave: () => void;
  /** Resolves after `leave`, or when the network ends. */
  ended: Promise<void>;
}

interface JoinOptions {
  folder?: string;
  /** The built program of the network. By default `devnet.mjs` next to the running program. */
  program?: string;
  /** How long the network keeps running after its last user has left. */
  lingerSeconds?: number;
}

export function defaultFolder(): string {
  const state = process.env.XDG_STATE_HOME || path.join(homedir(), '.local', 'state');
  return path.join(state, 'zelto-devnet');
}

/** Joins the network of this folder. Starts it if it is not running. */
export async function joinNetwork(options: JoinOptions = {}): Promise<Membership> {
  const folder = options.folder ?? defaultFolder();
  const program = options.program ?? path.join(path.dirname(process.argv[1]), 'devnet.mjs');
  let started: ChildProcess | undefined;
  for (const deadline = Date.now() + START_TIMEOUT_MS; Date.now() < deadline; ) {
    const membership = await joinRunningNetwork(folder);
    if (membership) return membership;
    // If an earlier network still locks the folder, the process that we start ends at once. Then start it
    // again.
    if (!started || started.exitCode !== null) {
      started = startProcess(folder, program, options.lingerSeconds ?? 5);
    }
    await setTimeout(RETRY_MS);
  }
  throw new Error(`The local network did not start; see ${path.join(folder, LOG)}`);
}

export function joinRunningNetwork(folder: string): Promise<Membership | null> {
  const expected = readRecord(folder);
  if (!expected) return Promise.resolve(null);
  return new Promise(resolve => {
    const request = get(
      `${expected.SEED_URLS[0]}join`,
      { agent: false, timeout: ANSWER_TIMEOUT_MS },
      response => {
        response.once('data', line => {
          const deployment = parseRecord(String(line));
          // Compare the network's key, because the network may have ended, and another program may use its
          // port now.
          if (deployment?.FILE_SERVER_ED_PK === expected.FILE_SERVER_ED_PK) {
            request.setTimeout(0);
            request.socket?.unref();
            const ended = new Promise<void>(end => response.once('close', end));
            resolve({ deployment, leave: () => request.destroy(), ended });
          } else {
            request.destroy();
            resolve(null);
          }
        });
        response.on('error', () => {});
      },
    );
    request.on('timeout', () => request.destroy());
    request.on('close', () => resolve(null));
    request.on('error', () => {});
  });
}

export function announceNetwork(folder: string, deployment: Deployment): void {
  writeFileSync(path.join(folder, RECORD), JSON.stringify(deployment, null, 2));
}

function startProcess(folder: string, program: string, lingerSeconds: number): ChildProcess {
  mkdirSync(folder, { recursive: true });
  const log = openSync(path.join(folder, LOG), 'w');
  const args = [
    '--enable-source-maps',
    program,
    '--folder',
    folder,
    '--linger',
    String(lingerSeconds),
  ];
  const child = spawn(process.execPath, args, { detached: true, stdio: ['ignore', log, log] });
  child.unref();
  closeSync(log);
  return child;
}

function readRecord(folder: string): Deployment | null {
  try {
    return parseRecord(readFileSync(path.join(folder, RECORD), 'utf8'));
  } catch {
    return null;
  }
}

function parseRecord(text: string): Deployment | null {
  try {
    const record = JSON.parse(text);
    return Array.isArray(record?.SEED_URLS) ? record : null;
  } catch {
    return null;
  }
}
