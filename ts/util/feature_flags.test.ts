/*
 * Tests how the environment sets the default flags, and how the page's functions read and change
 * them. Each load of the defaults first stubs variables and then resets the modules, since the
 * flags are computed only once per load. The second test hands the loaded objects to the functions
 * and checks both sides, because they share the same objects.
 */
import { afterEach, expect, test, vi } from 'vitest';

// Keeps the variables of one test from reaching the next.
afterEach(() => vi.unstubAllEnvs());

/** Loads the module again, because it reads the environment while loading. */
async function loadFlags(environment: Record<string, string>) {
  for (const [name, value] of Object.entries(environment)) {
    vi.stubEnv(name, value);
  }
  // Without this, the import would return the module already loaded, with the flags of an earlier
  // environment.
  vi.resetModules();
  return import('./default_feature_flags');
}

// "0" turns a flag on, as any text that is not empty does, while an empty one leaves it off. The
// profile only has to contain "test-integration", so the suffix "-3" does no harm.
test('environment variables set the flags', async () => {
  const { defaultBooleanFeatureFlags, defaultDataFeatureFlags } = await loadFlags({
    NODE_APP_INSTANCE: 'test-integration-3',
    VESSA_DISABLE_IMAGE_PROCESSOR: '0',
    VESSA_CAN_TOGGLE_GIPHY: '',
    VESSA_FAKE_AVATAR_PICKER_FILE: '  ',
    LOCAL_DEVNET_SEED_URL: 'http://127.0.0.1:1/',
  });
  expect(defaultBooleanFeatureFlags).toMatchObject({
    useTestNet: true,
    disableImageProcessor: true,
    canToggleGiphy: false,
  });
  const { SWARM_POLLING_TIMEOUT } = await import('./constants');
  // `Object.values` runs the getters, which all return one second under this profile.
  expect(Object.values(SWARM_POLLING_TIMEOUT)).toEqual([1000, 1000, 1000]);
  expect(defaultDataFeatureFlags).toMatchObject({
    fakeAvatarPickerFile: null,
    useLocalDevNet: 'http://127.0.0.1:1/',
  });
  // The variables stubbed above stay in place here; each round replaces only the count.
  for (const [text, count] of [
    ['10', 10],
    ['3 nodes', 3],
    ['11', null],
    ['0', null],
    ['x', null],
  ]) {
    const flags = await loadFlags({ VESSA_MOCK_NETWORK_PAGE_NODE_COUNT: String(text) });
    expect(flags.defaultDataFeatureFlags.mockNetworkPageNodeCount, String(text)).toBe(count);
  }
});

test('changes flags that the page has installed, and ignores unknown ones', async () => {
  const { defaultBooleanFeatureFlags, defaultDataFeatureFlags } = await loadFlags({});
  const flags = await import('./feature_flags');
  // Nothing is installed yet, so the functions fall back to false and null, although the default
  // colour is set.
  expect(flags.getFeatureFlag('canToggleGiphy')).toBe(false);
  expect(flags.getDataFeatureFlag('fakeAvatarPickerColor')).toBeNull();

  flags.installFeatureFlags(defaultBooleanFeatureFlags, defaultDataFeatureFlags);
  flags.setFeatureFlag('canToggleGiphy', true);
  // Every plain object inherits `constructor`, so this shows that only an object's own properties
  // count as flags.
  flags.setFeatureFlag('constructor' as 'canToggleGiphy', true);
  expect(defaultBooleanFeatureFlags.canToggleGiphy).toBe(true);
  expect(Object.hasOwn(defaultBooleanFeatureFlags, 'constructor')).toBe(false);
  expect(flags.getFeatureFlag('canToggleGiphy')).toBe(true);
  // `debugLogging` exists but is refused for its prefix, and `toString` is merely inherited.
  expect(['debugLogging', 'canToggleGiphy', 'toString'].map(flags.isVessaFeatureFlag)).toEqual([
    false,
    true,
    false,
  ]);
});
