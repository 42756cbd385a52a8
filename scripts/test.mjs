// npm test: prepares the checkout, builds it and runs the tests, all of them or those named.
import { buildIfStale } from './build.mjs';
import { prepare } from './prepare.mjs';

prepare({ forTests: true });
await buildIfStale();

const { parseCLI, startVitest } = await import('vitest/node');
const { filter, options } = parseCLI(['vitest', 'run', ...process.argv.slice(2)]);
const vitest = await startVitest('test', filter, { ...options, run: true, watch: false });
const counts = { passed: 0, failed: 0, skipped: 0 };
let brokenFiles = 0;
for (const module of vitest.state.getTestModules()) {
  let count = 0;
  for (const test of module.children.allTests()) {
    counts[test.result().state] += 1;
    count += 1;
  }
  if (count === 0 || module.errors().length > 0) brokenFiles += 1;
}
const unhandled = vitest.state.getUnhandledErrors().length;
await vitest.close();
const failed = counts.failed + brokenFiles + unhandled;
console.log(
  `${counts.passed} passed, ${failed} failed${counts.skipped > 0 ? `, ${counts.skipped} skipped` : ''}`,
);
process.exit(failed > 0 || counts.passed === 0 || process.exitCode ? 1 : 0);
