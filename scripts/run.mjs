// Runs a built program: node scripts/run.mjs main_node | bench | devnet | look, with the program's own
// arguments.
import { spawn } from 'node:child_process';
import { buildIfStale } from './build.mjs';
import { prepare } from './prepare.mjs';

const [program, ...args] = process.argv.slice(2);
prepare({ forTests: ['bench', 'look'].includes(program) });
await buildIfStale();

const running = spawn(
  process.execPath,
  ['--enable-source-maps', `dist/node/${program}.mjs`, ...args],
  // Makes the memory allocator return the memory of large pictures to the system.
  { stdio: 'inherit', env: { MALLOC_TRIM_THRESHOLD_: '131072', ...process.env } },
);
// Pass signals on and wait, so that the program can end properly.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => running.kill(signal));
running.on('exit', (code, signal) => process.exit(signal ? 1 : code));
