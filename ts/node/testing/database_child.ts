/**
 * A child process for tests that kill it or limit its disk space. Usage: database_child.ts TASK CONFIG_DIR
 * KEY
 */
import { writeSync } from 'node:fs';
import { saveMessage } from '../database/calls/save_messages';
import { WrongDatabaseKeyError } from '../database/failures';
import { close, initializeSql, setSQLPassword } from '../database/lifecycle';
import { assertGlobalInstance } from '../database/sql_instance';

const [task, configDir, key] = process.argv.slice(2);
const tasks: Record<string, () => void> = { open: () => {}, saveMany, changePassword };

try {
  await initializeSql({ configDir, key, passwordAttempt: true });
  tasks[task]();
  close();
  report('done');
} catch (error) {
  report(error instanceof WrongDatabaseKeyError ? 'wrong key' : `failed: ${error}`);
}

/** Saves messages and prints the id of each one after it was saved. */
function saveMany() {
  for (let count = 1; count <= 1000; count++) {
    report(saveMessage({ id: `message-${count}`, conversationId: '05friend', body: 'words' }));
  }
}

/** Tries to change the password, then saves a message in any case. */
function changePassword() {
  // Use a small cache, so that the engine writes to the disk before the change is complete.
  assertGlobalInstance().pragma('cache_size = 10');
  try {
    setSQLPassword('a new password');
  } catch (error) {
    report(`failed: ${error}`);
  }
  report(saveMessage({ id: 'after the change', conversationId: '05friend' }));
}

function report(line: string) {
  writeSync(1, `${line}\n`);
}
