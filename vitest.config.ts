import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['**/*.test.{ts,tsx}'],
    exclude: ['node_modules', 'dist'],
    globalSetup: ['tests/displays.ts', 'tests/shared_builds.ts'],
    setupFiles: ['tests/choose_display.ts'],
    pool: 'forks',
    // the longest ones run several applications each, and would starve each other
    maxWorkers: '65%',
    testTimeout: 30_000,
    hookTimeout: 90_000,
    expect: { poll: { timeout: 10_000 } },
  },
});
