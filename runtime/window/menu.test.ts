/*
 * Drives a window with real key presses and mouse clicks to check its menu bar, context menu and
 * spell checker. The tests share one window: menu actions push their label to `chosen`, and the
 * page notes in `heard` which keys and clicks reach it. Both start empty in each test, with fresh
 * text and the caret at its start. Settings of the window, such as its spell checker, carry over
 * to the next test. Effects that arrive later are awaited with `expect.poll`.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Fixture, type FixtureWindow, startFixture } from '../testing/fixture';
import { attachUser } from '../testing/user';
import type { TextContext } from '../types';

let fixture: Fixture;
let window: FixtureWindow;
let user: Browser;
let page: Page;
let chosen: string[] = [];

beforeAll(async () => {
  fixture = await startFixture({ hasDebuggingPort: true });
  window = await fixture.openWindow({ bounds: { width: 800, height: 500 } });
  const item = (label: string, accelerator?: string) => ({
    label,
    accelerator,
    // Looks up `chosen` when the item is chosen, so the label lands in the array that `beforeEach`
    // has assigned last.
    action: () => chosen.push(label),
  });
  // `View` begins with a separator and a disabled item. The keyboard has to skip both and land on
  // `Larger`.
  window.setMenuBar([
    { label: '&File', items: [item('New', 'CommandOrControl+N'), item('Quit')] },
    { label: '&Edit', items: [{ label: 'Paste', role: 'paste' }] },
    {
      label: '&View',
      items: [
        { type: 'separator' },
        { ...item('Off'), isEnabled: false },
        item('Larger', 'Ctrl+Plus'),
      ],
    },
  ]);
  // Has to follow `openWindow`, because the debugging port exists only once the first window has
  // started the browser.
  user = await attachUser(fixture);
  [page] = user.contexts()[0].pages();
});
afterAll(async () => {
  await user.close();
  await fixture.stop();
});
beforeEach(async () => {
  chosen = [];
  // Handlers are set as properties, so each run replaces those of the test before instead of
  // adding to them.
  await window.call(
    'run',
    `globalThis.heard = [];
    document.body.innerHTML = '<div id="text" contenteditable>one twoo three</div>';
    document.body.onkeydown = ({ key }) => heard.push(key);
    document.body.onclick = () => heard.push('click');
    document.dir = 'ltr';
    document.getElementById('text').focus();
    getSelection().selectAllChildren(document.getElementById('text'));
    getSelection().collapseToStart()`,
  );
});

const press = async (...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};
const read = (code: string) => window.call('run', `return ${code}`);

// An undefined label means that nothing may be chosen. In the third row, `ArrowLeft` goes from
// `Edit` to `File`, and `ArrowUp` then reaches its last item, `Quit`.
test.each([
  [
    'Alt and arrow keys',
    'ltr',
    ['Alt', 'ArrowRight', 'ArrowRight', 'ArrowDown', 'Enter'],
    'Larger',
  ],
  [
    'reversed arrow keys in right-to-left pages',
    'rtl',
    ['Alt', 'ArrowLeft', 'ArrowLeft', 'Enter', 'Enter'],
    'Larger',
  ],
  ['switching to another menu', 'ltr', ['Alt+e', 'ArrowLeft', 'ArrowUp', 'Enter'], 'Quit'],
  ['first letters of items', 'ltr', ['Alt+f', 'q'], 'Quit'],
  ['leaving the bar', 'ltr', ['Alt+f', 'Escape', 'Alt', 'Escape'], undefined],
])('the keyboard controls the menu bar: %s', async (_, direction, keys, label) => {
  await window.call('run', `document.dir = args[0]`, direction);
  await press(...keys);
  await expect.poll(() => chosen).toEqual(label ? [label] : []);
  // The focus is back at the same position in the page, and the page did not receive the key presses in the
  // menu.
  await press('x');
  // `text` is the element with that id, which browsers offer as a global variable. The `x` lands
  // before `one`, where the caret was when the menu took the keyboard.
  expect(
    await read('[document.activeElement.id, text.textContent, heard.filter(key => key !== "Alt")]'),
  ).toEqual(['text', 'xone twoo three', ['x']]);
});

test.each(['ltr', 'rtl'])('a menu opens below its label (%s)', async direction => {
  await window.call('run', `document.dir = args[0]`, direction);
  await press('Alt', 'ArrowDown');
  const [label, menu] = [
    await page.getByRole('menuitem', { name: 'File' }).boundingBox(),
    await page.getByRole('menu').boundingBox(),
  ];
  // Menus align at the edge where reading starts. A box with x 100 and width 60 starts at 100 in
  // `ltr` and at 160 in `rtl`.
  const readStart = (box: typeof menu) => (direction === 'ltr' ? box!.x : box!.x + box!.width);
  expect(Math.abs(readStart(menu) - readStart(label))).toBeLessThan(5);
  await press('Escape', 'Escape');
});

test('keyboard shortcuts of menus work with and without a visible menu bar, and Alt always shows the bar', async () => {
  const bar = page.getByRole('menubar');
  // The bar takes its space from the root's padding. The body adds its default margin of 8 pixels,
  // so its top is at 38 with the bar and at 8 without.
  const readHeight = () =>
    read(
      '[document.body.getBoundingClientRect().top > 30, getComputedStyle(document.documentElement).paddingTop]',
    );
  expect(await readHeight()).toEqual([true, '30px']);
  window.setMenuBarAutoHide(true);
  await bar.waitFor({ state: 'hidden' });
  expect(await readHeight()).toEqual([false, '0px']);
  // The menus and the auto-hide setting must outlast a reload, which discards everything
  // `beforeEach` has put into the page.
  await window.reload();
  await press('Alt');
  await bar.waitFor();
  await press('Escape');
  await bar.waitFor({ state: 'hidden' });
  // `Ctrl+Plus` stands for several key combinations. `=` without Shift and `+` with it both
  // trigger `Larger`, so it is expected twice.
  await press('Control+n', 'Control+=', 'Control+Shift++');
  await expect.poll(() => chosen).toEqual(['New', 'Larger', 'Larger']);
  // Brings the bar back for the tests that follow, which need it visible.
  window.setMenuBarAutoHide(false);
  await bar.waitFor();
});

test('menu shortcuts work if the page calls stopPropagation for the key press, but not if it calls preventDefault', async () => {
  const answerKeys = (code: string) => window.call('run', `document.body.onkeydown = ${code}`);
  await answerKeys('event => event.stopPropagation()');
  await press('Control+n');
  await answerKeys('event => { event.stopPropagation(); event.preventDefault(); }');
  await press('Control+n');
  await answerKeys('null');
  // Marks the end of the sequence. Without it, the poll could succeed before a wrongly handled
  // second `New` arrives.
  await press('Control+=');
  await expect.poll(() => chosen).toEqual(['New', 'Larger']);
});

test('the mouse opens menus and chooses an item, and a click elsewhere only closes the menu', async () => {
  const find = (name: string) => page.getByRole('menuitem', { name });
  await find('File').click();
  // While one menu is open, moving the mouse onto another label is enough to switch, so there is
  // no click here.
  await page.mouse.move(...(await findMiddle('View')));
  await find('Larger').click();
  await expect.poll(() => chosen).toEqual(['Larger']);

  await find('File').click();
  await find('Quit').waitFor();
  await page.mouse.click(400, 300);
  await find('Quit').waitFor({ state: 'detached' });
  expect([chosen, await read('heard')]).toEqual([['Larger'], []]);
});

test('the context menu gets the selected text, and its editing items change the text', async () => {
  const contexts: TextContext[] = [];
  // Leaves this test's listener as the only one that opens a menu and collects contexts.
  window.removeAllListeners('contextMenu');
  window.on('contextMenu', context => {
    contexts.push(context);
    const corrections = context.suggestions.map(label => ({
      label,
      action: () => window.replaceMisspelling(label),
    }));
    void window.popUpMenu([{ label: 'Paste', role: 'paste' }, ...corrections], context);
  });
  window.setSpellChecker(['en-US']);
  await window.call('run', `await navigator.clipboard.writeText('four ')`);
  // Offset 6 in `one twoo three` is inside `twoo`, which spans 4 to 8. The range is collapsed, so
  // its rectangle is the place of a caret there.
  const word = await window.call(
    'run',
    `const range = new Range();
    range.setStart(text.firstChild, 6);
    const { x, y, height } = range.getBoundingClientRect();
    return [x, y + height / 2]`,
  );
  const [x, y] = word as [number, number];
  await page.mouse.click(x, y, { button: 'right' });
  // Names match as substrings by default, so another suggestion that contains `two` would match
  // too.
  await page.getByRole('menuitem', { name: 'two', exact: true }).click();
  expect(contexts).toMatchObject([{ isEditable: true, misspelledWord: 'twoo', canPaste: true }]);
  await expect.poll(() => read('text.textContent')).toBe('one two three');

  await page.mouse.click(x, y, { button: 'right' });
  await page.getByRole('menuitem', { name: 'Paste' }).click();
  await expect.poll(() => read('text.textContent')).toContain('four');
  // A single undo takes back the paste but not the correction before it.
  await press('Control+z');
  expect(await read('text.textContent')).toBe('one two three');

  await press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Paste' }).waitFor();
  await press('Escape');

  // A page with its own context menu calls `preventDefault`. Then the application's menu must not open.
  await window.call('run', `document.body.oncontextmenu = event => event.preventDefault()`);
  await page.mouse.click(x, y, { button: 'right' });
  // The value doesn't matter. The round trip gives the page time to report the click before the
  // contexts are counted: two right clicks and `Shift+F10` make three.
  await read('0');
  expect(contexts).toHaveLength(3);
});

test('underlines misspelled words once the user has finished typing them', async () => {
  const readUnderlined = () =>
    read(`[...(CSS.highlights.get('runtime-misspelled') ?? [])].map(
      ({ startContainer, startOffset, endOffset }) => startContainer.data.slice(startOffset, endOffset))`);
  window.setSpellChecker(['en-US']);
  // Typing at the start gives `wrog 2nd don’t rihgtone twoo three`. The caret is still inside
  // `rihgtone`, so that word counts as unfinished and stays without a line.
  await page.keyboard.type('wrog 2nd don’t rihgt');
  await expect.poll(readUnderlined).toEqual(['wrog', 'twoo']);
  // Without languages, the existing underlines must go as well.
  window.setSpellChecker([]);
  await expect.poll(readUnderlined).toEqual([]);
});

/**
 * Returns a point for `page.mouse`, which takes coordinates. A label at x 100 and y 0 that
 * measures 40 by 30 gives 120 and 15.
 */
async function findMiddle(name: string): Promise<[number, number]> {
  const box = await page.getByRole('menubar').getByText(name).boundingBox();
  if (!box) throw new Error(`There is no menu "${name}"`);
  return [box.x + box.width / 2, box.y + box.height / 2];
}
