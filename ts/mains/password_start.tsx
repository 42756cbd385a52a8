/*
 * Draws the password window with React: applies the bridge's fixed theme, waits for the texts, and
 * then renders the prompt, which gets the bridge's functions as properties.
 */
import './connect';
import { createRoot } from 'react-dom/client';
import { VessaPasswordPrompt } from '../screens/small_windows/VessaPasswordPrompt';
import { showLook } from '../ui/themes/switch_theme';
import { textsAreReady } from './common_start';
import { passwordBridge } from './password_bridge';

const { theme, primaryColor, isKeyLost, onLogin, clearLocalData } = passwordBridge;
showLook({ theme, primaryColor });
await textsAreReady;
createRoot(document.getElementById('root')!).render(
  <VessaPasswordPrompt isKeyLost={isKeyLost} onLogin={onLogin} clearLocalData={clearLocalData} />,
);
