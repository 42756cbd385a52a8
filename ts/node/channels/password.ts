/*
 * Hands password requests of pages to the login action and the database lock, and their results
 * back to the page. A reset gets no answer, because the application restarts after it.
 */
import type { DatabaseLock } from '../database/database_lock';
import { resetDevice } from '../reset_device';
import type { AppRuntime } from '../runtime';
import type { ShellActions } from './shell_actions';

export function servePassword(
  runtime: AppRuntime,
  lock: DatabaseLock,
  { logIn, restart }: ShellActions,
): void {
  runtime.handle('password-window-login', (_window, passPhrase) => logIn(passPhrase));
  runtime.handle('password-recovery-phrase', (_window, passPhrase) =>
    lock.checkPassword(passPhrase),
  );
  runtime.handle('set-password', (_window, passPhrase, oldPhrase) =>
    lock.changePassword(passPhrase, oldPhrase),
  );
  runtime.listen('reset-database', () => {
    try {
      resetDevice();
    } finally {
      // Runs even if the reset throws, and does not wait for the restart.
      void restart();
    }
  });
}
