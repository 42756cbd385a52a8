/** Before each test file. */
const displays = process.env.TEST_DISPLAYS?.split(' ') ?? [];
process.env.DISPLAY = displays[Number(process.env.VITEST_POOL_ID) % displays.length];
