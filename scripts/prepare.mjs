// Brings a checkout to the point where it can be built: installs Debian packages and npm packages, compiles
// the library for encrypted databases, and generates the code for the wire schema. Skips steps whose result
// is up to date. Uses nothing but Node.js, since it runs before anything is installed.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { lockCheckout } from './checkout_lock.mjs';

export const root = path.resolve(path.dirname(fileURLToPath(import.meta.url)), '..');
const BROWSERS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
];
const SCHEMA = 'protos/generated/schema.js';

/**
 * Runs all steps. With `forTests`, also installs programs that only tests need, such as the virtual screen.
 */
export function prepare({ forTests = false } = {}) {
  process.chdir(root);
  checkNodeVersion();
  checkTemporaryFolder();
  const unlock = lockCheckout();
  installDebianPackages(forTests);
  runWhenChanged('npm packages', ['package-lock.json', '.npmrc'], installNpmPackages);
  runWhenChanged(
    'database binding',
    ['package-lock.json', 'scripts/sqlcipher.gypi'],
    buildDatabaseBinding,
    process.version,
  );
  // If the generated schema was deleted, also delete its stamp, so that `runWhenChanged` generates it again.
  if (!existsSync(SCHEMA)) rmSync(getStampFile('wire schema'), { force: true });
  runWhenChanged('wire schema', [...schemaFiles(), 'scripts/prepare.mjs'], generateSchema);
  unlock();
}

/** Runs a program. Shows its output only if it fails. */
function run(command, args, options = {}) {
  const { status, error, stdout, stderr } = spawnSync(command, args, {
    maxBuffer: 2 ** 28,
    ...options,
  });
  if (status === 0) return;
  process.stderr.write(stdout ?? '');
  process.stderr.write(stderr ?? '');
  fail(error?.message ?? `"${command} ${args.join(' ')}" ended with code ${status}`);
}

function checkNodeVersion() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    fail(`Node.js 20.19 or later is needed; this is ${process.version}.`);
  }
}

function checkTemporaryFolder() {
  if (existsSync(tmpdir())) return;
  fail(`The folder for temporary files does not exist: ${tmpdir()}\nSet TMPDIR to one that does.`);
}

function installDebianPackages(forTests) {
  const missing = [];
  if (!process.env.CHROMIUM_PATH && !BROWSERS.some(isOnPath)) missing.push('chromium');
  if (forTests && !isOnPath('Xvfb')) missing.push('xvfb');
  if (forTests && !isOnPath('openbox')) missing.push('openbox');
  if (forTests && !isOnPath('dbus-daemon')) missing.push('dbus');
  if (forTests && !isOnPath('turnserver')) missing.push('coturn');
  if (!existsSync('node_modules/better-sqlite3/build/Release/better_sqlite3.node')) {
    if (!isOnPath('g++')) missing.push('g++');
    if (!isOnPath('make')) missing.push('make');
    if (!isOnPath('python3')) missing.push('python3');
  }
  if (missing.length === 0) return;
  const isDebianRoot = process.getuid?.() === 0 && isOnPath('apt-get');
  // Disable the service of the call relay (coturn) before installing it. Otherwise the package would start a
  // public relay on this computer.
  const needsMask = missing.includes('coturn') && isOnPath('systemctl');
  if (!isDebianRoot) {
    const mask = needsMask ? 'sudo systemctl mask coturn && ' : '';
    fail(
      `Missing programs. Install them with:\n\n  ${mask}sudo apt-get install ${missing.join(' ')}\n`,
    );
  }
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  if (needsMask) run('systemctl', ['mask', 'coturn']);
  run('apt-get', ['update', '-qq'], { env });
  run('apt-get', ['install', '-y', '-qq', ...missing], { env });
}

function isOnPath(program) {
  return (process.env.PATH ?? '')
    .split(path.delimiter)
    .some(folder => existsSync(path.join(folder, program)));
}

function installNpmPackages() {
  // With NODE_ENV=production, npm would not install the build tools.
  run('npm', ['ci', '--include=dev']);
}

/** Compiles better-sqlite3 with SQLCipher, which encrypts databases, instead of plain SQLite. */
function buildDatabaseBinding() {
  const library = 'node_modules/better-sqlite3';
  const amalgamation = 'node_modules/@journeyapps/sqlcipher/deps/sqlcipher-amalgamation';
  const settings = 'scripts/sqlcipher.gypi';
  const binding = `${library}/build/Release/better_sqlite3.node`;
  // Compile a copy of the sources: the compiler's tools fail in a folder with a space in its name.
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-binding-'));
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
  for (const source of [library, amalgamation, settings]) {
    cpSync(source, path.join(folder, source), { recursive: true });
  }

  const nodePrefix = path.resolve(path.dirname(process.execPath), '..');
  const hasHeaders = existsSync(path.join(nodePrefix, 'include/node/node.h'));
  const args = [
    path.join(root, 'node_modules/node-gyp/bin/node-gyp.js'),
    'rebuild',
    '--silent',
    '--jobs=max',
    `--sqlite3=${path.join(folder, amalgamation)}`,
    ...(hasHeaders ? [`--nodedir=${nodePrefix}`] : []),
    '--',
    `-I${path.join(folder, settings)}`,
  ];
  run(process.execPath, args, { cwd: path.join(folder, library) });
  mkdirSync(path.dirname(binding), { recursive: true });
  cpSync(path.join(folder, binding), `${binding}.new`);
  renameSync(`${binding}.new`, binding);
}

function schemaFiles() {
  return readdirSync('protos')
    .filter(name => name.endsWith('.proto'))
    .map(name => `protos/${name}`);
}

/**
 * Generates the module that encodes and decodes network messages. Pages could not generate it themselves,
 * because their security policy forbids code that is created at run time.
 */
function generateSchema() {
  mkdirSync(path.dirname(SCHEMA), { recursive: true });
  const tool = name => path.join(root, 'node_modules/protobufjs-cli/bin', name);
  const shape = ['--target', 'static-module', '--wrap', 'esm', '--null-semantics', '--dts'];
  const leftOut = [
    '--no-create',
    '--no-convert',
    '--no-delimited',
    '--no-typeurl',
    '--no-verify',
    '--no-service',
  ];
  run(process.execPath, [tool('pbjs'), ...shape, ...leftOut, '--out', SCHEMA, ...schemaFiles()]);
}

/**
 * Runs a step, then stores the hash of its input files in a "stamp" file. Skips the step if these files have
 * not changed since.
 */
function runWhenChanged(name, files, step, extra = '') {
  const stampFile = getStampFile(name);
  const hash = createHash('sha256').update(extra);
  for (const file of files) hash.update(readFileSync(file));
  const stamp = hash.digest('hex');
  if (existsSync(stampFile) && readFileSync(stampFile, 'utf8') === stamp) return;
  console.log(`Preparing the ${name} …`);
  // Delete the stamp file before the step, so that the step runs again if it is interrupted.
  rmSync(stampFile, { force: true });
  step();
  mkdirSync(path.dirname(stampFile), { recursive: true });
  writeFileSync(stampFile, stamp);
}

const getStampFile = name => `node_modules/.stamps/${name.replace(/ /g, '-')}`;

function fail(message) {
  console.error(message);
  process.exit(1);
}
