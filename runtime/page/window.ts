/**
 * Makes a web page behave like a window of an application: reports its focus and size, asks before closing,
 * and ignores dropped files.
 */
import { ownHandlers, setup } from './connect';
import { notifyRuntime } from './own_calls';

/** A new size is reported once it has stayed the same for this long. */
const SIZE_IS_SETTLED_MS = 100;

reportFocus();
reportSize();
refuseOtherSchemes();
askBeforeClosing();
refuseDroppedFiles();
if (setup.isOnline !== undefined) overrideOnline(setup.isOnline);

ownHandlers.handle('runtime:copy-text', text => navigator.clipboard.writeText(text));
ownHandlers.listen('runtime:online', isOnline => {
  if (navigator.onLine === isOnline) return;
  overrideOnline(isOnline);
  window.dispatchEvent(new Event(isOnline ? 'online' : 'offline'));
});

function reportFocus(): void {
  const report = () => notifyRuntime('runtime:focused', document.hasFocus());
  window.addEventListener('focus', report);
  window.addEventListener('blur', report);
  report();
}

function reportSize(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  window.addEventListener('resize', () => {
    clearTimeout(timer);
    timer = setTimeout(() => notifyRuntime('runtime:resized'), SIZE_IS_SETTLED_MS);
  });
}

/** Blocks links such as "mailto:", for which the browser would start a program. */
function refuseOtherSchemes(): void {
  navigation.addEventListener('navigate', event => {
    if (!/^https?:/.test(event.destination.url)) event.preventDefault();
  });
}

/** Makes the browser ask the main process before the window closes. */
function askBeforeClosing(): void {
  if (!setup.asksBeforeClosing) return;
  // The browser also sends "beforeunload" when another page is loaded, which needs no question.
  let isLeaving = false;
  navigation.addEventListener('navigate', event => {
    isLeaving = !event.destination.sameDocument && !event.defaultPrevented;
  });
  window.addEventListener('beforeunload', event => {
    if (!isLeaving) event.preventDefault();
    // Loading the other page may fail, and this page then stays.
    isLeaving = false;
  });
}

/** Ignores dropped files. Otherwise the browser would open them instead of the page. */
function refuseDroppedFiles(): void {
  for (const type of ['dragover', 'drop'] as const) {
    window.addEventListener(type, event => {
      if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'none';
    });
  }
}

function overrideOnline(isOnline: boolean): void {
  Object.defineProperty(navigator, 'onLine', { get: () => isOnline, configurable: true });
}
