// npm run check: checks the types of the main process, pages and tests, then format and lint. With --fix it
// corrects what it can.
import { spawnSync } from 'node:child_process';
import { prepare } from './prepare.mjs';
import { checkRooms } from './rooms.mjs';

prepare();
const isMending = process.argv.includes('--fix');
const areRoomsTrue = checkRooms(isMending);
const fix = isMending ? ['--write'] : [];
const checks = [
  ...['main', 'page', 'tests'].map(name => [
    'tsc',
    ...['-p', `tsconfig.${name}.json`],
    // Skip files that have not changed since the last check.
    ...['--incremental', '--tsBuildInfoFile', `node_modules/.cache/types/${name}.json`],
  ]),
  ['biome', 'check', '--error-on-warnings', ...fix],
];
const failed = checks.filter(([tool, ...args]) => {
  return spawnSync(`node_modules/.bin/${tool}`, args, { stdio: 'inherit' }).status !== 0;
});
process.exit(failed.length > 0 || !areRoomsTrue ? 1 : 0);
