/** Where a page finds its start record, and how both sides reach each other. */
export const START_RECORD_ID = 'start-record';
export const SENDER = 'sendToMainProcess';
export const RECEIVER = 'receiveFromMainProcess';

/**
 * Puts the record in front of everything else in a page, as data: any script finds it there, and
 * no content security policy minds. The browser looks for the character set in the first kilobyte
 * alone, so that has to come first. The title follows: the window shows the page's address without it.
 */
export function insertStartRecord(html: string, record: string): string {
  const doctype = /^\s*<!doctype[^>]*>/i.exec(html)?.[0] ?? '';
  const title = /<title>[^<]*<\/title>/i.exec(html)?.[0] ?? '';
  const data = record.replaceAll('<', '\\u003c');
  return `${doctype}<meta charset="utf-8">${title}<script type="application/json" id="${START_RECORD_ID}">${data}</script>${html.slice(doctype.length).replace(title, '')}`;
}
