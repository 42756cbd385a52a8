/** What the composer's tests do in the window beside pressing keys. */
import '../../../../../tests/inbox_page';
import { getCurrentRecoveryPhrase } from '../../../../data/storage';

const composer = {
  getCurrentRecoveryPhrase,
};

declare global {
  interface Window {
    composer: typeof composer;
  }
}

window.composer = composer;
