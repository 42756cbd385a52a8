/**
 * Changes the password and kills itself before a given write. Usage: password_child.ts CONFIG_DIR OLD NEW
 * WRITE
 */
import { changePassword } from './password_change';

const [configDir, oldPhrase, newPhrase, lethalWrite] = process.argv.slice(2);
await changePassword(configDir, oldPhrase, newPhrase, write => {
  if (write === Number(lethalWrite)) process.kill(process.pid, 'SIGKILL');
});
