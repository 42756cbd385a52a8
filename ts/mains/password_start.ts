/** Asks for the application password, until the real screen for it exists. */
import './connect';
import { tr } from '../localization/locale_tools';
import { showLook } from '../ui/themes/switch_theme';
import { textsAreReady } from './common_start';
import { passwordBridge } from './password_bridge';

/** From then on the user may also give up the data. */
const MAX_LOGIN_TRIES = 3;

/**
 * The theme needs no texts, so it is applied before the wait below. The labels are read once, when
 * the elements are made, and so have to come after it.
 */
const { theme, primaryColor } = passwordBridge;
showLook({ theme, primaryColor });
await textsAreReady;
const input = Object.assign(document.createElement('input'), {
  type: 'password',
  placeholder: tr('passwordEnter'),
  ariaLabel: tr('passwordEnter'),
});
const button = Object.assign(document.createElement('button'), { textContent: tr('done') });
const message = document.createElement('output');
const form = document.createElement('form');
let failures = 0;

button.type = 'submit';
form.append(input, button, message);
form.addEventListener('submit', logIn);
document.querySelector('.app-loading-screen')?.append(form);
input.focus();

async function logIn(event: Event): Promise<void> {
  event.preventDefault();
  // Blocks a second attempt while this one runs. After a success nothing enables the form again.
  setBusy(true);
  message.textContent = tr('waitOneMoment');
  try {
    await passwordBridge.onLogin(input.value);
  } catch (refusal) {
    message.textContent = String(refusal);
    setBusy(false);
    // Only works after `setBusy(false)`, because a disabled field cannot take the focus.
    input.select();
    failures += 1;
    // Compares with `===` so that the button is added once: failures 1 and 2 add nothing, 3 adds
    // it, and 4 adds no second one.
    if (failures === MAX_LOGIN_TRIES) offerToClear();
  }
}

function setBusy(isBusy: boolean): void {
  input.disabled = isBusy;
  button.disabled = isBusy;
}

function offerToClear(): void {
  button.textContent = tr('tryAgain');
  button.after(makeButton(tr('clearDevice'), askWhetherToClear));
}

/** In place of the password, until somebody has decided. */
function askWhetherToClear(): void {
  const question = document.createElement('section');
  question.append(
    tr('clearDeviceDescription'),
    makeButton(tr('clearDevice'), passwordBridge.clearLocalData),
    makeButton(tr('cancel'), () => question.replaceWith(form)),
  );
  // The form is only taken out of the page. Cancelling puts the same element back, with its
  // listener and the typed password.
  form.replaceWith(question);
}

function makeButton(textContent: string, onclick: () => void): HTMLButtonElement {
  // Without the type `button`, a button inside the form would submit it.
  return Object.assign(document.createElement('button'), { type: 'button', textContent, onclick });
}
