/*
 * Calls operations through the channel as a page would, on one open database that is closed near
 * the end, so the order of the steps matters.
 */
import { expect, test } from 'vitest';
import { openTemplateDatabase } from '../testing/template_database';
import { callSqlOperation } from './sql_channel';

test("lets the application's pages call only the database operations that are meant for them", async () => {
  const { db, configDir, remove } = await openTemplateDatabase();
  const call = (name: string, ...args: unknown[]) => callSqlOperation(1, name, args);
  expect(await call('getItemById', 'none')).toBeNull();
  await expect(call('removeConversation', [])).rejects.toThrow('No ids to delete!');
  // The first three exist in `sqlNode` but are not for pages. `toString` and `__proto__` are
  // inherited by every plain object, so a mere lookup would find them.
  for (const name of [
    'setSQLPassword',
    'initializeSql',
    'deleteAll',
    'toString',
    '__proto__',
    'none',
  ]) {
    await expect(call(name)).rejects.toThrow(`sql channel: ${name} is not an available function`);
  }

  // Some functions take a database as an additional argument. Pages must not set it, so the channel drops the
  // argument.
  await call('createOrUpdateItem', { id: 'a', value: 1 }, { prepare: 'not a database' });
  expect(await call('getItemById', 'a')).toEqual({ id: 'a', value: 1 });
  await expect(call('removeDB', configDir)).rejects.toThrow('when it is open');
  await call('close');
  expect(db.open).toBe(false);
  // An open global database wins over a passed one, so only now would `db` be used if it got
  // through.
  await expect(call('createOrUpdateItem', { id: 'a' }, db)).rejects.toThrow('neither');
  remove();
});
