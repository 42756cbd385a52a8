import { getCurrentRecoveryPhrase } from '../../data/storage';
import { confirmFirst } from './confirm';

/** Sends a text. If it contains our recovery password, asks the user first. */
export function warnOfRecoveryPhrase(text: string, send: () => void): void {
  if (!containsRecoveryPhrase(text)) {
    send();
    return;
  }
  confirmFirst({
    title: { token: 'warning' },
    i18nMessage: { token: 'recoveryPasswordWarningSendDescription' },
    okText: { token: 'send' },
    onClickOk: send,
  });
}

/** Returns true if the text contains our recovery password. Ignores white space. */
function containsRecoveryPhrase(text: string): boolean {
  const phrase = getCurrentRecoveryPhrase();
  const join = (words: string) => words.replace(/\s/g, '');
  return Boolean(phrase) && join(text).includes(join(phrase as string));
}
