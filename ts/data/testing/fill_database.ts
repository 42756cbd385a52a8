import { assertGlobalInstance } from '../../node/database/sql_instance';

/**
 * Fills the database, so that it can only change existing records. Returns a function that frees the space
 * again.
 */
export function fillDatabase(): () => void {
  const database = assertGlobalInstance();
  const pages = Number(database.pragma('page_count', { simple: true }));
  database.exec('create table filler (bytes blob)');
  database.pragma(`max_page_count = ${pages + 10}`);
  for (const size of [10_000, 1000, 10]) {
    const insert = database.prepare(`insert into filler values (zeroblob(${size}))`);
    try {
      for (;;) insert.run();
    } catch (error) {
      if (!(error as Error).message.includes('full')) throw error;
    }
  }
  return () => {
    database.pragma(`max_page_count = ${pages + 1000}`);
    database.exec('drop table filler');
  };
}
