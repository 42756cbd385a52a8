/** Runs a real call relay, from Debian's package "coturn". It starts with the first request for relays. */
import { type ChildProcess, spawn } from 'node:child_process';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { setTimeout } from 'node:timers/promises';
import { LOOPBACK } from '../ports';

/**
 * Runs the relay as a child process on a free local port and tells clients how to reach it. The
 * promise of the first start is kept and carries the port, so later requests wait for the same
 * process. A restart reuses that port, which keeps addresses given out earlier valid. Starting
 * counts as done only when the relay answers a ping.
 */
const USER = 'caller';
const PASSWORD = 'relayed';
/** A STUN binding request, which every relay answers. */
const PING = Buffer.from(`000100002112a442${'00'.repeat(12)}`, 'hex');

export class CallRelay {
  private starting?: Promise<number>;
  private program?: ChildProcess;

  async describe(): Promise<object> {
    this.starting ??= this.start(await findFreePort());
    const port = await this.starting;
    return {
      urls: [`turn:localhost:${port}?transport=udp`],
      urlsWithIps: [`turn:${LOOPBACK}:${port}?transport=udp`],
      username: USER,
      password: PASSWORD,
      hostname: 'localhost',
    };
  }

  /** Stops the relay from answering, without closing its ports. */
  pause(): void {
    this.program?.kill('SIGSTOP');
  }

  resume(): void {
    this.program?.kill('SIGCONT');
  }

  /** Restarts the relay on the same port. All running calls are interrupted. */
  async restart(): Promise<void> {
    // The port must be read before stopping, which clears it. If the relay was not started yet, it
    // stays off.
    const port = await this.starting;
    await this.stop();
    if (port) this.starting = this.start(port);
    await this.starting;
  }

  async stop(): Promise<void> {
    const { program } = this;
    this.program = undefined;
    this.starting = undefined;
    if (!program || program.exitCode !== null) return;
    // This signal also ends a process that is paused, which would not react to a milder one until
    // resumed.
    program.kill('SIGKILL');
    // Waits for the end, so that a restart finds the port free.
    await once(program, 'exit');
  }

  private async start(port: number): Promise<number> {
    const program = spawn(
      'turnserver',
      [
        '-n',
        ...['--listening-ip', LOOPBACK, '--relay-ip', LOOPBACK, '--allow-loopback-peers'],
        ...['--listening-port', String(port), '--no-tls', '--no-dtls', '--no-cli'],
        ...['--lt-cred-mech', '--realm', 'calls', '--user', `${USER}:${PASSWORD}`],
        ...['--log-file', '/dev/null', '--simple-log', '--no-stdout-log', '--pidfile', '/dev/null'],
      ],
      { stdio: 'ignore' },
    );
    this.program = program;
    // Ends the relay together with this process. The listener is removed when the relay exits, so
    // restarts do not pile up listeners.
    const end = () => program.kill('SIGKILL');
    process.once('exit', end);
    program.once('exit', () => process.off('exit', end));
    // A program that cannot be started, for example because it is not installed, reports an error
    // event. Without this branch of the race, the wait for an answer would go on forever.
    const failure = once(program, 'error').then(([error]) => {
      throw new Error('Calls need a relay: "sudo apt-get install coturn"', { cause: error });
    });
    await Promise.race([waitForAnswer(port), failure]);
    return port;
  }
}

async function findFreePort(): Promise<number> {
  // Port 0 lets the system choose a free port. The socket is closed afterwards so that the relay
  // can take it.
  const socket = createSocket('udp4').bind(0, LOOPBACK);
  await once(socket, 'listening');
  const { port } = socket.address() as AddressInfo;
  socket.close();
  return port;
}

async function waitForAnswer(port: number): Promise<void> {
  const socket = createSocket('udp4');
  let isAnswered = false;
  socket.once('message', () => {
    isAnswered = true;
  });
  // Packets sent before the relay listens are lost, so the ping is repeated every 50 ms until an
  // answer comes.
  while (!isAnswered) {
    socket.send(PING, port, LOOPBACK);
    await setTimeout(50);
  }
  socket.close();
}
