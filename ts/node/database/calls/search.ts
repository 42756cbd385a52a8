/** Full-text search over the bodies of messages. */
import type { SqlOperations, StoredMessage } from '../../../shared/sql_operations';
import {
  analyzeQuery,
  arrayStrToJson,
  jsonToObject,
  MESSAGES_FTS_TABLE,
  MESSAGES_TABLE,
  MessageColumns,
} from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { exceptErased } from './erase_conversation';
import { findSpellings } from './spellings';

const MAX_MATCHES = 1000;

/**
 * Above this number, matches are not ranked. It would take too long and be of little use for such frequent
 * words.
 */
const MAX_RANKED_MATCHES = 5000;

/** Returns the best matches, newest first. The last word may be incomplete. */
export function searchMessages(
  query: string,
  limit: number,
): ReturnType<SqlOperations['searchMessages']> {
  if (!limit) throw new Error('searchMessages limit must be set');
  const text = query.trim();
  if (!text) return [];
  const statement = `SELECT messages.json
    FROM json_each($rowids) AS found CROSS JOIN ${MESSAGES_TABLE} AS messages
      ON messages.rowid = found.value
    ORDER BY messages.${MessageColumns.coalesceSentAndReceivedAt} DESC LIMIT $limit`;
  const params = { rowids: JSON.stringify(findBestMatches(text)), limit };
  return analyzeQuery(assertGlobalInstance(), statement, params)
    .all<{ json: string }>()
    .map(({ json }) => ({ ...jsonToObject<StoredMessage>(json), snippet: null }));
}

/**
 * Returns excerpts with the found words marked. `query` has the syntax of the search index, as in `"two"* AND
 * "wor"*`. Words with a star are found with and without accents.
 */
export function generateSnippetsForMessages(
  query: string,
  messageIds: string[],
): Record<string, string> {
  if (!messageIds?.length) return {};
  // The plus sign keeps the engine from running the full-text search once for each message.
  const statement = `SELECT messages.id AS id,
      snippet(${MESSAGES_FTS_TABLE}, -1, '<<left>>', '<<right>>', '...', 5) AS snippet
    FROM ${MESSAGES_FTS_TABLE} JOIN ${MESSAGES_TABLE} AS messages
      ON messages.rowid = ${MESSAGES_FTS_TABLE}.rowid
    WHERE ${MESSAGES_FTS_TABLE} MATCH $query AND +${MESSAGES_FTS_TABLE}.rowid IN
      (SELECT rowid FROM ${MESSAGES_TABLE} WHERE id IN (SELECT value FROM json_each($ids)))`;
  const params = {
    query: query.replace(/"([^"]+)"\*/g, (_, word) => `(${buildPhrases(word)})`),
    ids: arrayStrToJson(messageIds),
  };
  const rows = analyzeQuery(assertGlobalInstance(), statement, params).all<{
    id: string;
    snippet: string;
  }>();
  return Object.fromEntries(rows.map(({ id, snippet }) => [id, snippet]));
}

/**
 * Returns the row numbers of the best matches. If there are very many, or if the text has only one or two
 * letters, returns the newest matches instead.
 */
function findBestMatches(text: string): number[] {
  const phrase = buildPhrases(text);
  if (text.length <= 2) return findMatches(phrase, 'rowid DESC', MAX_MATCHES);
  const newest = findMatches(phrase, 'rowid DESC', MAX_RANKED_MATCHES + 1);
  const isRanked = newest.length > MAX_MATCHES && newest.length <= MAX_RANKED_MATCHES;
  return isRanked ? findMatches(phrase, 'rank', MAX_MATCHES) : newest.slice(0, MAX_MATCHES);
}

function findMatches(phrase: string, order: 'rowid DESC' | 'rank', limit: number): number[] {
  // Return one JSON text, which is much faster than thousands of rows.
  const statement = `SELECT json_group_array(rowid) AS rowids FROM
    (SELECT rowid FROM ${MESSAGES_FTS_TABLE} WHERE ${MESSAGES_FTS_TABLE} MATCH $phrase
      ${exceptErased(`${MESSAGES_FTS_TABLE}.rowid`)}
      ORDER BY ${order} LIMIT $limit)`;
  const row = analyzeQuery(assertGlobalInstance(), statement, { phrase, limit }).get<{
    rowids: string;
  }>();
  return JSON.parse(row?.rowids ?? '[]');
}

/** Returns an expression that finds the text in each of its spellings. Its last word may be incomplete. */
function buildPhrases(text: string): string {
  return findSpellings(text, isInIndex).map(sanitizeFTS5Query).join(' OR ');
}

function isInIndex(beginning: string): boolean {
  const statement = `SELECT rowid FROM ${MESSAGES_FTS_TABLE} WHERE ${MESSAGES_FTS_TABLE} MATCH $phrase LIMIT 1`;
  const params = { phrase: sanitizeFTS5Query(beginning) };
  return analyzeQuery(assertGlobalInstance(), statement, params).get() !== undefined;
}

/**
 * Returns a phrase whose last word may be incomplete. The quotes keep user input from being parsed as
 * operators.
 */
function sanitizeFTS5Query(text: string): string {
  return `"${text.replaceAll('"', '""')}"*`;
}
