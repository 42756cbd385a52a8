/** Chooses the virtual screen on which a test file opens its windows. Runs before each test file. */
const displays = process.env.TEST_DISPLAYS?.split(' ') ?? [];
process.env.DISPLAY = displays[Number(process.env.VITEST_POOL_ID) % displays.length];
