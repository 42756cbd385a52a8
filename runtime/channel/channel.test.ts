/*
 * Runs the channel end to end against a real page: values, errors, order, reloads and invalid or
 * foreign messages. The tests share one fixture and one window, so handlers registered by one test
 * stay registered for those after it, and a reload replaces the page for all. Most tests go
 * through two functions in the page: `echo` returns its argument, and `run` executes its first
 * argument as a function body that sees `page` and the remaining arguments as `args`.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Fixture, type FixtureWindow, startFixture } from '../testing/fixture';
import { PageGoneError, registerErrors } from './errors';

class NoteMissingError extends Error {
  constructor(readonly noteId: number) {
    super(`Note ${noteId} is missing`);
  }
}
// The name is what links the two sides: the page later registers a different class under it, and
// its errors arrive here as this class.
registerErrors({ NoteMissingError });

let fixture: Fixture;
let window: FixtureWindow;

beforeAll(async () => {
  fixture = await startFixture();
  window = await fixture.openWindow();
});
afterAll(() => fixture.stop());

// The `__proto__` value comes from JSON.parse because that creates an own property, whereas an
// object literal would set the prototype.
test.each<[string, unknown]>([
  [
    'bytes and values that JSON cannot represent',
    [new Uint8Array([0, 255, 128]), undefined, Number.NaN, 2n ** 64n],
  ],
  ['infinities in members', { from: -Infinity, to: Infinity, at: new Date(5), gone: undefined }],
  ['collections', { map: new Map([[1, new Set(['a'])]]), buffer: new Uint8Array([7]).buffer }],
  [
    'text that could break out of a script',
    `"\\'\u2028\0</script>${'\ud83d\ude00'.repeat(50_000)}`,
  ],
  ['members that look like marks', { $: 'undefined', inner: { $: 1, value: undefined } }],
  ['a member named __proto__', JSON.parse('{"__proto__":{"isAdmin":true},"gone":null}')],
])('sends %s to the page and back unchanged', async (_, value) => {
  // `toStrictEqual` also fails if a member that is undefined gets lost, which `toEqual` would
  // overlook.
  expect(await window.call('echo', value)).toStrictEqual(value);
});

test('errors keep their class, code and message when they are sent to the other side', async () => {
  fixture.runtime.handle('fail', () => {
    throw Object.assign(new TypeError('No such note'), { code: 'NO_NOTE' });
  });
  const seenByPage = await window.call(
    'run',
    `return page.call('fail').catch(error =>
      [error instanceof TypeError, error.name, error.code, error.message])`,
  );
  expect(seenByPage).toEqual([true, 'TypeError', 'NO_NOTE', 'No such note']);

  const missing = window.call(
    'run',
    `class Missing extends Error { noteId = 7 }
    page.registerErrors({ NoteMissingError: Missing });
    throw new Missing('Note 7 is missing')`,
  );
  await expect(missing).rejects.toBeInstanceOf(NoteMissingError);
  await expect(missing).rejects.toMatchObject({ noteId: 7, message: 'Note 7 is missing' });
});

test('sends 10 MB in both directions without delaying short messages', async () => {
  // Values wrap at 256, so index 9 stores 279 - 256 = 23. As 31 is odd, all 256 byte values occur
  // before the pattern repeats.
  const bytes = new Uint8Array(10_000_000).map((_, index) => index * 31);
  const arrivals: string[] = [];
  const [answer] = await Promise.all([
    window.call('echo', bytes).finally(() => arrivals.push('long')),
    window.call('run', '').finally(() => arrivals.push('short')),
  ]);
  expect(arrivals).toEqual(['short', 'long']);
  expect(Buffer.compare(answer as Uint8Array, bytes)).toBe(0);
});

test('delivers calls with the same name in order, regardless of their size', async () => {
  const lengths: number[] = [];
  fixture.runtime.handle('save', (_, text) => void lengths.push(String(text).length));
  // Tiny texts follow huge ones, so a call that overtakes a longer one changes the order.
  const sent = [2_000_000, 1, 1_000_000, 600_000, 2, 70_000, 3];
  await window.call(
    'run',
    `await Promise.all(args.map(length => page.call('save', 'x'.repeat(length))))`,
    ...sent,
  );
  expect(lengths).toEqual(sent);
});

test('when a page is reloaded, rejects its unanswered calls and ignores late answers', async () => {
  const answers: ((answer: string) => void)[] = [];
  fixture.runtime.handle('wait', () => new Promise(resolve => answers.push(resolve)));
  const waitInPage = () => window.call('run', `return page.call('wait')`);

  await window.reload();
  // Attach the expectation before the reload, so that the rejection already has a handler when it
  // occurs.
  const oldCall = expect(waitInPage()).rejects.toBeInstanceOf(PageGoneError);
  // Wait until the handler has run. Otherwise the reload could come first, and `answers[0]` would
  // not belong to the old page.
  await expect.poll(() => answers.length).toBe(1);
  // Read the signal before the reload, because the property afterwards gives the signal of the new
  // page.
  const { loadSignal } = window;
  await window.reload();
  await oldCall;
  expect(loadSignal.aborted).toBe(true);

  const newCall = waitInPage();
  await expect.poll(() => answers.length).toBe(2);
  // The late answer goes first: if it were matched to the new call, that call would resolve to
  // "late".
  answers[0]('late');
  answers[1]('right');
  expect(await newCall).toBe('right');
});

test('keeps working after invalid messages from a page', async () => {
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  const frames = [
    '={',
    '=null',
    '=["notice",5,[]]',
    '=["notice","runtime:focused"]',
    '=["notice","runtime:context-menu",[]]',
    '=["notice","runtime:notify",[1]]',
  ];
  await window.call('run', 'args.forEach(frame => sendToMainProcess(frame))', ...frames);
  await expect.poll(() => complaints.mock.calls.length).toBe(5);
  complaints.mockRestore();
  expect(await window.call('echo', 'alive')).toBe('alive');
});

test('accepts no calls from frames inside the page, and no calls with unknown names', async () => {
  let calls = 0;
  fixture.runtime.handle('count', () => ++calls);
  const frame = `sendToMainProcess('=["call",1000,"count",[]]')`;
  const callFromFrame = (sandbox: string) =>
    window.call(
      'run',
      `const frame = document.createElement('iframe');
      if (args[1]) frame.setAttribute('sandbox', args[1]);
      frame.srcdoc = '<script>try {' + args[0] + '} finally { parent.postMessage("done", "*") }</script>';
      const done = new Promise(resolve => addEventListener('message', resolve, { once: true }));
      document.body.append(frame);
      await done;`,
      frame,
      sandbox,
    );
  // An empty string sets no `sandbox` attribute, so this frame has the page's origin and only its
  // frame and context differ. With "allow-scripts" the origin differs too.
  await callFromFrame('');
  await callFromFrame('allow-scripts');
  // Every ordinary object inherits `toString`, so a careless lookup of handlers by name would find
  // a function here.
  await expect(window.call('run', `return page.call('toString')`)).rejects.toMatchObject({
    name: 'UnknownChannelError',
    code: 'UNKNOWN_CHANNEL',
  });
  expect(calls).toBe(0);
  // The same call succeeds if the page itself makes it, not a frame inside the page.
  await window.call('run', frame);
  // Poll, because `run` sends the raw message without waiting for its answer.
  await expect.poll(() => calls).toBe(1);
});
