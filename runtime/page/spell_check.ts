/** Underlines misspelled words in the focused rich text field. */
import { ownHandlers, setup } from './connect';
import { callRuntime } from './own_calls';
import { listWords } from './words';

const HIGHLIGHT = 'runtime-misspelled';
/** Words are checked once the user has not typed for this long. */
const PAUSE_MS = 300;
const MOST_KNOWN_WORDS = 10_000;
/**
 * In longer texts, only this many characters are checked, because every check starts again at the beginning.
 */
const MOST_CHECKED_CHARACTERS = 20_000;

let isOn = setup.isSpellChecked;
let timer: ReturnType<typeof setTimeout> | undefined;
let editor: HTMLElement | undefined;
/** The words that were checked, and whether they are spelled correctly. */
const known = new Map<string, boolean>();

const sheet = new CSSStyleSheet();
sheet.replaceSync(`::highlight(${HIGHLIGHT}) {
  text-decoration: underline wavy var(--misspelled-underline, #e5534b) 1px;
}`);
document.adoptedStyleSheets.push(sheet);

ownHandlers.listen('runtime:spell-check', next => {
  isOn = next;
  known.clear();
  checkSoon();
});
for (const type of ['focusin', 'input'] as const) {
  window.addEventListener(type, ({ target }) => {
    if (!(target instanceof HTMLElement) || !target.isContentEditable) return;
    editor = target;
    checkSoon();
  });
}

function checkSoon(): void {
  clearTimeout(timer);
  timer = setTimeout(() => void underline(), PAUSE_MS);
}

async function underline(): Promise<void> {
  if (!isOn || !editor?.isConnected || !editor.spellcheck) {
    CSS.highlights.delete(HIGHLIGHT);
    return;
  }
  const found = findWords(editor);
  await learn([...new Set(found.map(({ text }) => text))].filter(text => !known.has(text)));
  const wrong = found.filter(({ text, range }) => known.get(text) === false && !isAtCaret(range));
  CSS.highlights.set(HIGHLIGHT, new Highlight(...wrong.map(({ range }) => range)));
}

async function learn(words: string[]): Promise<void> {
  if (words.length === 0) return;
  const wrong = new Set(await callRuntime('runtime:find-misspellings', words));
  if (known.size > MOST_KNOWN_WORDS) known.clear();
  for (const word of words) known.set(word, !wrong.has(word));
}

function findWords(root: HTMLElement): { text: string; range: StaticRange }[] {
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const found: { text: string; range: StaticRange }[] = [];
  let rest = MOST_CHECKED_CHARACTERS;
  while (rest > 0 && texts.nextNode()) {
    const node = texts.currentNode as Text;
    const words = listWords(node.data.slice(0, rest));
    rest -= node.length;
    for (const { text, start } of words) {
      const range = { startContainer: node, endContainer: node };
      const place = { ...range, startOffset: start, endOffset: start + text.length };
      found.push({ text, range: new StaticRange(place) });
    }
  }
  return found;
}

/** Returns true if the user may still be typing this word. */
function isAtCaret({ startContainer, startOffset, endOffset }: StaticRange): boolean {
  const { anchorNode = null, anchorOffset = 0 } = document.getSelection() ?? {};
  return anchorNode === startContainer && startOffset < anchorOffset && anchorOffset <= endOffset;
}
