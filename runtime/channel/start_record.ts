/**
 * The start record (the data that a page has before its first script runs), and the names of the functions
 * that connect page and main process.
 */
export const START_RECORD_ID = 'start-record';
export const SENDER = 'sendToMainProcess';
export const RECEIVER = 'receiveFromMainProcess';

/**
 * Inserts the record at the start of a page, as a data element. Keep the character set and the title before
 * it: the record may be long, and the browser needs both of them early.
 */
export function insertStartRecord(html: string, record: string): string {
  const doctype = /^\s*<!doctype[^>]*>/i.exec(html)?.[0] ?? '';
  const title = /<title>[^<]*<\/title>/i.exec(html)?.[0] ?? '';
  const data = record.replaceAll('<', '\\u003c');
  return `${doctype}<meta charset="utf-8">${title}<script type="application/json" id="${START_RECORD_ID}">${data}</script>${html.slice(doctype.length).replace(title, '')}`;
}
