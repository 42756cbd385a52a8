/** Sets the properties of `window` in the password window. */
import { log } from '../util/logger';
import { call, notify, startRecord } from './connect';

const { environment, version, appInstance, isKeyLost } = startRecord;

export const passwordBridge = {
  // Use a fixed theme, because the user's own theme is stored in the locked database.
  theme: 'classic-dark' as const,
  primaryColor: 'green' as const,
  isKeyLost,
  getEnvironment: () => environment,
  getVersion: () => version,
  getAppInstance: () => appInstance,

  clearLocalData(): void {
    log.info('reset database');
    notify('reset-database');
  },

  /**
   * Unlocks the database. Rejects with an error text. After a success, the main window opens and the password
   * window closes.
   */
  async onLogin(passPhrase: string): Promise<void> {
    const refusal = await call('password-window-login', passPhrase);
    if (refusal) throw refusal;
  },
};

Object.assign(window, passwordBridge);
