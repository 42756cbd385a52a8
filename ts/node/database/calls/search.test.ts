/*
 * Tests the search index by saving, changing and removing messages and then comparing what a
 * search returns with the expected ids. Most tests go through `searchMessages` or
 * `generateSnippetsForMessages`, while some query the index tables directly, to find errors that a
 * search would not show. The tests share `database` and reuse the same words, so the expected
 * results hold only if no messages of an earlier test are left. Random changes come from a
 * generator with a fixed start, so a failing run can be repeated exactly.
 */
import { expect, test } from 'vitest';
import { renew } from '../../../util/testing/share';
import { openTemplateDatabase } from '../../testing/template_database';
import { removeAll } from './remove_all';
import { removeMessage, removeMessagesWhere } from './remove_messages';
import { saveMessage, saveMessages } from './save_messages';
import { generateSnippetsForMessages, searchMessages } from './search';
import { getIds, makeMessage } from './testing';

/**
 * With 300 ids, each one is hit about 33 times on average, so messages are added, changed, removed
 * and added again.
 */
const OPERATIONS = 10_000;
/**
 * Mixes words with a common beginning, an accented letter, an operator of the index, a lone quote,
 * an emoji and an empty text.
 */
const WORDS = ['wolf', 'wolves', 'Wörter', 'word', 'a', 'ab', 'NOT', '"', '😀', ''];

const database = renew(openTemplateDatabase, 'remove');

test(`a search finds the right messages after ${OPERATIONS} random changes`, () => {
  const { db } = database;
  const random = makeRandom();
  const pick = <T>(list: T[]): T => list[Math.floor(random() * list.length)];
  const ids = Array.from({ length: 300 }, (_, number) => `id-${number}`);
  // One third of the messages have no body and one third an empty one. The arguments are evaluated
  // on each call, so the random sequence advances equally in all three cases.
  const makeBody = () => pick([undefined, '', `${pick(WORDS)} ${pick(WORDS)} ${pick(WORDS)}`]);
  // One transaction around all changes makes the test faster.
  db.transaction(() => {
    for (let count = 0; count < OPERATIONS; count++) {
      const id = pick(ids);
      // The id may not be stored at this point, so removing a missing message is covered, too.
      // Below, `errors` gets the same words as the body: if that column got into the index, the
      // comparison with `fresh` would fail.
      if (random() < 0.3) removeMessage(id);
      else saveMessage(makeMessage({ id, body: makeBody(), errors: pick(WORDS), sent_at: count }));
    }
  })();

  checkIndex();
  // An index built in one go serves as the model. It uses the row numbers of the messages, so both
  // indexes must return identical lists.
  db.exec(`CREATE VIRTUAL TABLE fresh USING fts5(body, tokenize='unicode61');
    INSERT INTO fresh(rowid, body) SELECT rowid, body FROM messages;`);
  const find = (table: string, term: string) =>
    db
      .prepare(`SELECT rowid FROM ${table} WHERE ${table} MATCH ? ORDER BY rowid`)
      .pluck()
      .all(term);
  // Covers whole words, short and long beginnings, and a phrase with an incomplete last word. For
  // example, "wo*" matches "wolf", "wolves", "word" and also "Wörter", because the tokenizer drops
  // the accent.
  for (const term of ['wolf', 'wo*', 'w*', 'a*', '"word wolf"*', 'ab']) {
    const expected = find('fresh', term);
    // Without this, two empty lists would pass as equal.
    expect(expected).not.toEqual([]);
    expect(find('messages_fts', term)).toEqual(expected);
  }
});

test('finds incomplete words and texts with special characters', () => {
  const bodies = {
    university: 'The University of "Hello World"',
    sql: `Robert'); DROP TABLE messages;--`,
    operators: 'this AND that OR nothing NEAR there*',
    umlaut: 'Grüße aus Köln',
  };
  saveMessages(Object.entries(bodies).map(([id, body]) => makeMessage({ id, body })));
  // The text is searched for as one phrase, so "world hello" finds nothing, and OR and "body:" are
  // ordinary words. Punctuation separates words, which is why a lone quote matches nothing. "ß" is
  // not the same as "ss", but "ö" is found with "o".
  const cases: Array<[string, string[]]> = [
    ['universi', ['university']],
    ['  hello wor ', ['university']],
    ['world hello', []],
    ['"hello', ['university']],
    ['of "hello world"', ['university']],
    [`'); DROP TABLE`, ['sql']],
    ['nothing OR university', []],
    ['body: hello', []],
    ['gruss', []],
    ['GRUSSE', []],
    ['koln', ['umlaut']],
    ['   ', []],
    ['"', []],
  ];
  // The query is part of both sides, so that a failure shows which case it was.
  for (const [query, ids] of cases)
    expect([query, getIds(searchMessages(query, 10))]).toEqual([query, ids]);
  expect(() => searchMessages('hello', 0)).toThrow('searchMessages limit must be set');
});

test('finds words with and without their accents in several languages and scripts', () => {
  const bodies = {
    hausa: 'Ƙasar Hausa, ɗan ƙasa',
    yoruba: 'Ẹ̀kọ́ ṣe pàtàkì',
    igbo: 'Ụlọ aṅụ',
    vietnamese: 'Tiếng Việt một đường',
    plain: 'kasar hausa eko se ulo anu tieng viet',
    arabic: 'أحمد في المدرسة',
    greek: 'Καλημέρα Ελένη',
    russian: 'ещё не всё',
  };
  saveMessages(Object.entries(bodies).map(([id, body]) => makeMessage({ id, body })));
  // "dan kas" finds only the Hausa text, as the plain one has no word that begins with "dan". "mot
  // duong" needs three replaced letters at once: "ộ", "đ" and "ờ".
  const cases: Array<[string, Array<keyof typeof bodies>]> = [
    ['kasar hau', ['hausa', 'plain']],
    ['ƙasar', ['hausa', 'plain']],
    ['dan kas', ['hausa']],
    ['eko se', ['yoruba', 'plain']],
    ['ẹ̀kọ́', ['yoruba', 'plain']],
    ['ulo anu', ['igbo', 'plain']],
    ['tieng viet', ['vietnamese', 'plain']],
    ['Tiếng Việt', ['vietnamese', 'plain']],
    ['mot duong', ['vietnamese']],
    ['احمد في المدرسه', ['arabic']],
    ['أحمد', ['arabic']],
    ['καλημερα ελενη', ['greek']],
    ['еще не все', ['russian']],
    ['всё', ['russian']],
  ];
  // These messages have no times, so their order is undefined and both sides are sorted.
  for (const [query, ids] of cases)
    expect([query, getIds(searchMessages(query, 10)).sort()]).toEqual([query, ids.sort()]);
  const snippets = generateSnippetsForMessages('"dan"* AND "kas"*', ['hausa']);
  expect(snippets.hausa).toBe(
    '<<left>>Ƙasar<<right>> Hausa, <<left>>ɗan<<right>> <<left>>ƙasa<<right>>',
  );
});

test("after a message is changed or deleted, its old words can't be found by searching, nor in the raw data of the search index", () => {
  const { id } = makeMessage();
  // Both arguments of `instr` have to be blobs to be compared byte by byte.
  const isInPages = (word: string) => {
    const query = 'SELECT count(*) FROM messages_fts_data WHERE instr(block, CAST(? AS BLOB))';
    return database.db.prepare(query).pluck().get(word) !== 0;
  };
  saveMessage(makeMessage({ id, body: 'secret' }));
  // Proves that the word can be seen in the raw data at all. Otherwise the later check for its
  // absence would mean nothing.
  expect(isInPages('secret')).toBe(true);
  saveMessage(makeMessage({ id, body: 'nothing' }));
  removeMessage(id);
  for (const word of ['secret', 'nothing']) {
    expect([searchMessages(word, 10), isInPages(word)]).toEqual([[], false]);
  }
});

test('returns the best matches, newest first', () => {
  // Shorter texts match better. The messages with odd numbers are shorter, so they are the best 1,000.
  const messages = Array.from({ length: 2000 }, (_, number) =>
    makeMessage({ sent_at: number, body: number % 2 ? 'word' : 'word and many more besides' }),
  );
  saveMessages(messages);
  // The 2,000 matches are more than 1,000 and at most 5,000, so they are ranked. The best 1,000
  // are the odd ones, and the newest of these are 1999, 1997 and 1995.
  const found = searchMessages('word', 3);
  expect(found.map(({ sent_at }) => sent_at)).toEqual([1999, 1997, 1995]);
  // A text of two letters is not ranked, so the even numbers are returned, too.
  expect(searchMessages('wo', 3).map(({ sent_at }) => sent_at)).toEqual([1999, 1998, 1997]);
  expect(found[0]).toEqual({ ...messages[1999], snippet: null });
});

test('marks the found words in an excerpt', () => {
  const [first, second] = [
    makeMessage({ body: 'one two three four five six seven eight nine ten' }),
    makeMessage({ body: 'nothing' }),
  ];
  saveMessages([first, second]);
  // The words have no quotes here, so the query reaches the index unchanged. The second message
  // doesn't match and gets no entry, not even an empty one.
  const snippets = generateSnippetsForMessages('fiv* six*', getIds([first, second]));
  expect(Object.keys(snippets)).toEqual([first.id]);
  expect(snippets[first.id]).toMatch(
    /^\.\.\.(\w+ )*<<left>>five<<right>> <<left>>six<<right>>( \w+)*\.\.\.$/,
  );
  expect(generateSnippetsForMessages('five', [])).toEqual({});
});

test('deleting the account’s data empties the search index, which works again afterwards', () => {
  saveMessages([makeMessage({ body: 'before' }), makeMessage()]);
  removeAll();
  expect(searchMessages('before', 10)).toEqual([]);
  saveMessage(makeMessage({ body: 'after' }));
  expect(searchMessages('after', 10)).toHaveLength(1);
  // Removes the remaining message through a condition instead of an id. The index must then match
  // an empty table.
  removeMessagesWhere(database.db, 'TRUE', {});
  checkIndex();
});

/** Throws unless the index contains exactly the texts of the messages. */
function checkIndex() {
  // The value 1 makes the check compare the index with the stored texts, and not just verify its
  // inner structure.
  database.db.exec(`INSERT INTO messages_fts(messages_fts, rank) VALUES ('integrity-check', 1)`);
}

function makeRandom() {
  // The state must not start at 0, or it would stay there. As the modulus is prime, the state then
  // never becomes 0, and the result lies strictly between 0 and 1, which keeps the index in `pick`
  // within the list.
  let state = 1;
  return () => {
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}
