/**
 * The folders directly in `ts/` are called rooms. This table lists which other rooms each of them may import.
 * `npm run fix` writes it into biome.json, and `npm run check` checks the imports against it.
 */
import { readFileSync, writeFileSync } from 'node:fs';

const GROUND = ['util', 'localization', 'shared'];
const IDENTITY = [...GROUND, 'data', 'webworker'];
const NETWORK = [...IDENTITY, 'identity'];
const MESSAGING = [...NETWORK, 'network'];
const ACCOUNT = [...MESSAGING, 'messaging'];
const STORE = [...ACCOUNT, 'account'];

const ROOMS = {
  util: [],
  localization: ['util'],
  shared: ['util', 'localization'],
  node: GROUND,
  data: GROUND,
  webworker: GROUND,
  ui: GROUND,
  identity: IDENTITY,
  network: NETWORK,
  messaging: MESSAGING,
  account: ACCOUNT,
  store: STORE,
  screens: [...STORE, 'store', 'ui'],
  mains: [],
};

/**
 * The models in `messaging/` contain only their records. They may not import the folders that send or change
 * them.
 */
const MODELS = ['conversations/conversation.ts', 'messages/message.ts'];
const USERS_OF_MODELS = ['sending', 'receiving', 'jobs', 'calls', 'statuses', 'reactions'];

/** The features in `screens/`. They may import `common` and `actions`, but not each other or `window`. */
const FEATURES = [
  'conversation',
  'chats',
  'calls',
  'statuses',
  'wallet',
  'settings',
  'dialogs',
  'onboarding',
  'debug',
  'small_windows',
];

/**
 * Screens may import these rooms, even a folder in them that has the same name as a feature, such as
 * `store/dialogs`.
 */
const ALLOWED_IN_SCREENS = ['store', 'messaging', 'ui'];

const LIBRARIES = ['runtime', 'zuvodizu', 'protos'];
const CONFIG = 'biome.json';

function buildOverrides() {
  const rooms = Object.keys(ROOMS);
  const findForbidden = room => rooms.filter(name => name !== room && !ROOMS[room].includes(name));
  const insideScreens = {
    common: ['actions', 'window', ...FEATURES],
    actions: ['window', ...FEATURES],
    ...Object.fromEntries(
      FEATURES.map(name => [name, ['window', ...FEATURES.filter(other => other !== name)]]),
    ),
  };
  return [
    ...LIBRARIES.map(name => restrict(`${name}/**`, name, ['ts'])),
    ...rooms
      .filter(room => room !== 'mains')
      .map(room => restrict(`ts/${room}/**`, room, findForbidden(room))),
    ...MODELS.map(file =>
      restrict(`ts/messaging/${file}`, 'A model', [
        ...findForbidden('messaging'),
        ...USERS_OF_MODELS,
      ]),
    ),
    ...Object.entries(insideScreens).map(([folder, forbidden]) =>
      restrict(
        `ts/screens/${folder}/**`,
        `screens/${folder}`,
        [...findForbidden('screens'), ...forbidden],
        ALLOWED_IN_SCREENS,
      ),
    ),
  ];
}

function restrict(files, name, forbidden, allowed = []) {
  const group = [
    ...forbidden.map(room => `../**/${room}/**`),
    ...allowed.map(room => `!../**/${room}/**`),
  ];
  const message = `${name} must not import this folder. scripts/rooms.mjs lists what it may import.`;
  const options = { patterns: [{ group, message }] };
  return {
    includes: [files, '!**/*.test.ts', '!**/*.test.tsx', '!**/testing/**'],
    linter: { rules: { style: { noRestrictedImports: { level: 'error', options } } } },
  };
}

/**
 * Checks that biome.json contains the current rules of who may import whom. With `isMending`, writes them to
 * the file if they differ. Returns false if they still differ.
 */
export function checkRooms(isMending) {
  const config = JSON.parse(readFileSync(CONFIG, 'utf8'));
  const overrides = buildOverrides();
  if (JSON.stringify(config.overrides) === JSON.stringify(overrides)) return true;
  if (isMending) writeFileSync(CONFIG, JSON.stringify({ ...config, overrides }, null, 2));
  else
    console.error(
      'biome.json does not contain the current table of scripts/rooms.mjs. Run "npm run fix".',
    );
  return isMending;
}
