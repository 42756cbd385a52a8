/*
 * Runs the benchmarks named on the command line, or all of them, and reports through the exit code
 * whether each stayed within its aim. A single benchmark runs in this process. For several, the
 * program starts itself again with one name at a time, and each child then takes the path for a
 * single one. The parent learns only the exit status of a child, whose tables go straight to the
 * terminal.
 */
import { spawnSync } from 'node:child_process';
import type { Row } from './row';

/** The benchmarks by name. `npm run bench storage` runs only that one. */
const BENCHES: Record<string, () => Promise<Row[]>> = {
  // Each module is imported only when its benchmark runs, so the others cost no loading time and
  // can't change the state of the process.
  start: async () => (await import('./start')).benchStart(),
  runtime: async () => (await import('./runtime')).benchRuntime(),
  localization: async () => (await import('./localization')).benchLocalization(),
  logging: async () => (await import('./logging')).benchLogging(),
  storage: async () => (await import('./storage')).benchStorage(),
  password: async () => (await import('./password')).benchPassword(),
  'config-library': async () => (await import('./config_library')).benchConfigLibrary(),
  envelopes: async () => (await import('./envelopes')).benchEnvelopes(),
  'onion-layers': async () => (await import('./onion_layers')).benchOnionLayers(),
  look: async () => (await import('./look')).benchLook(),
  network: async () => (await import('./network')).benchNetwork(),
  conversations: async () => (await import('./conversations')).benchConversations(),
  'config-sync': async () => (await import('./config_sync')).benchConfigSync(),
  messages: async () => (await import('./messages')).benchMessages(),
  deletion: async () => (await import('./deletion')).benchDeletion(),
  sending: async () => (await import('./sending')).benchSending(),
  files: async () => (await import('./files')).benchFiles(),
  chats: async () => (await import('./chats')).benchChats(),
  composer: async () => (await import('./composer')).benchComposer(),
  receiving: async () => (await import('./receiving')).benchReceiving(),
  groups: async () => (await import('./groups')).benchGroups(),
  communities: async () => (await import('./communities')).benchCommunities(),
  people: async () => (await import('./people')).benchPeople(),
  'chats-pane': async () => (await import('./chats_pane')).benchChatsPane(),
  dialogs: async () => (await import('./dialogs')).benchDialogs(),
  wallet: async () => (await import('./wallet')).benchWallet(),
  calls: async () => (await import('./calls')).benchCalls(),
  timeline: async () => (await import('./timeline')).benchTimeline(),
  statuses: async () => (await import('./statuses')).benchStatuses(),
  'first-click': async () => (await import('./first_click')).benchFirstClick(),
};

/**
 * The first two entries are the Node executable and this script.
 */
const wanted = process.argv.slice(2);
/**
 * `Object.hasOwn` ignores inherited properties, so a name such as `toString` is rejected too.
 */
const unknown = wanted.filter(name => !Object.hasOwn(BENCHES, name));
if (unknown.length > 0) throw new Error(`There is no benchmark "${unknown.join('", "')}"`);
/**
 * Filters the table instead of the arguments: the order is that of the table, and a name given
 * twice runs once.
 */
const names = Object.keys(BENCHES).filter(name => wanted.length === 0 || wanted.includes(name));
if (names.length === 1) {
  const areAllWithinAim = await runArea(names[0]);
  // End the process explicitly, because workers and timers of the benchmark would keep it alive.
  process.exit(areAllWithinAim ? 0 : 1);
}
// Run each benchmark in its own process, so that they don't slow each other down.
const failed = names.filter(name => {
  // `execArgv` passes on the options with which Node itself was started, so that the child can
  // load the same script in the same way.
  const args = [...process.execArgv, process.argv[1], name];
  // `spawnSync` waits for the child, so no two benchmarks overlap. A child that a signal ended has
  // the status null and counts as failed, like one that threw an error.
  return spawnSync(process.execPath, args, { stdio: 'inherit' }).status !== 0;
});
if (failed.length > 0) console.error(`\nFailed or beyond the aim: ${failed.join(', ')}`);
process.exit(failed.length > 0 ? 1 : 0);

/**
 * Compares the rounded ratios, so that the verdict matches the printed table: with an aim of 1.3,
 * a ratio of 1.304 passes as 1.3, and 1.306 fails as 1.31. A row without a ratio or an aim can't
 * fail.
 */
async function runArea(name: string): Promise<boolean> {
  const rows = (await BENCHES[name]()).map(roundRatio);
  console.log(`\n${name}`);
  console.table(rows);
  const isBeyond = ({ ratio, aim }: Row) => ratio !== undefined && aim !== undefined && ratio > aim;
  for (const { what, ratio, aim } of rows.filter(isBeyond)) {
    console.error(
      `Beyond its aim: "${what}" has the ratio ${ratio}, which should be at most ${aim}.`,
    );
  }
  return !rows.some(isBeyond);
}

/**
 * Converts the text from `toFixed` back to a number, which the comparison with the aim needs.
 */
function roundRatio({ ratio, ...row }: Row): Row {
  return ratio === undefined ? row : { ...row, ratio: Number(ratio.toFixed(2)) };
}
