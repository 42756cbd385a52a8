import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['**/*.test.{ts,tsx}'],
    exclude: ['node_modules', 'dist'],
    globalSetup: ['tests/display.ts'],
    pool: 'forks',
    // many tests open browsers of their own, which one processor each must carry
    maxWorkers: 6,
    testTimeout: 90_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
    // a window that starves on a busy machine gets a second chance; what is broken fails twice
    retry: 1,
  },
});
