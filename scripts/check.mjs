// npm run check: types of main process, pages and tests, then format and lint; with --fix it mends what it can.
import { spawnSync } from 'node:child_process';
import { prepare } from './prepare.mjs';

prepare();
const fix = process.argv.includes('--fix') ? ['--write'] : [];
const checks = [
  ['tsc', '-p', 'tsconfig.main.json'],
  ['tsc', '-p', 'tsconfig.page.json'],
  ['tsc', '-p', 'tsconfig.tests.json'],
  ['biome', 'check', '--error-on-warnings', ...fix],
];
const failed = checks.filter(([tool, ...args]) => {
  return spawnSync(`node_modules/.bin/${tool}`, args, { stdio: 'inherit' }).status !== 0;
});
process.exit(failed.length > 0 ? 1 : 0);
