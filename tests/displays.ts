import type { TestProject } from 'vitest/node';
import { openDisplay } from './display';

/**
 * Starts a virtual screen for each test file that runs at the same time, because the windows of one screen
 * share the focus and the clipboard.
 */
export default async function startDisplays({ vitest }: TestProject) {
  const length = Number(vitest.config.maxWorkers);
  const displays = await Promise.all(Array.from({ length }, openDisplay));
  process.env.TEST_DISPLAYS = displays.map(({ name }) => name).join(' ');
  return () => {
    for (const { end } of displays) end();
  };
}
