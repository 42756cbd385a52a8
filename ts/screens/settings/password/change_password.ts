/** Sets, changes and removes the application password. Each change encrypts the database again. */
import { forgetPasswordHash, getPasswordHash, savePasswordHash } from '../../../data/storage';
import { tr, tStripped } from '../../../localization/locale_tools';
import type { PasswordAction } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { validatePassword } from '../../../shared/validate_password';
import { userSettingsModal } from '../../../store/dialogs/slice';
import { dispatch, getState } from '../../../store/page_store';
import { createSharedState } from '../../../ui/shared_state';
import { log } from '../../../util/logger';
import { matchesHash } from '../../../util/password_hash';

export interface TypedPasswords {
  current: string;
  next: string;
  confirmation: string;
}

const OUTCOMES = {
  set: { success: 'passwordSetDescriptionToast', failure: 'passwordFailed' },
  change: { success: 'passwordChangedDescriptionToast', failure: 'changePasswordFail' },
  remove: { success: 'passwordRemovedDescriptionToast', failure: 'removePasswordFail' },
} as const;

/** One id for errors and successes, so that a success replaces the error before it. */
const NOTICE = 'passwordChange';

/** Shared, so that a reopened page knows of a change that is still running. */
const isRunning = createSharedState(false);
export const useIsChangingPassword = isRunning.useValue;

/**
 * Sets, changes or removes the password. Ignores further calls while one is running: if the user presses
 * Enter twice, the second change would fail, because the current password is already another one.
 */
export async function changePassword(
  action: PasswordAction,
  { current, next, confirmation }: TypedPasswords,
): Promise<void> {
  if (isRunning.get()) return;
  isRunning.set(true);
  try {
    const isRemoving = action === 'remove';
    const isAllowed = isRemoving ? isCurrentGiven(current) : isNewPasswordValid(next, confirmation);
    if (!isAllowed) return;
    if (action !== 'set' && !(await validatePasswordHash(current))) {
      showError(tr(isRemoving ? 'passwordIncorrect' : 'passwordCurrentIncorrect'));
      return;
    }
    await requestChange(action, isRemoving ? null : next, action === 'set' ? null : current);
  } finally {
    isRunning.set(false);
  }
}

async function requestChange(action: PasswordAction, next: string | null, current: string | null) {
  const { success, failure } = OUTCOMES[action];
  try {
    const { hash, error } = await window.setPassword(next, current);
    if (error) throw new Error(error);
    if (Boolean(hash) !== Boolean(next))
      throw new Error('the returned hash does not match the request');
    await keepHash(hash);
  } catch (error) {
    log.error(`the password was not changed (${action})`, error);
    showError(tr(failure));
    return;
  }
  const tell = action === 'remove' ? ToastUtils.pushToastWarning : ToastUtils.pushToastSuccess;
  tell(NOTICE, tStripped(success));
  // Leave the page, unless the user has opened another one meanwhile.
  if (getState()?.modals.userSettingsModal?.userSettingsPage === 'password') {
    dispatch(userSettingsModal({ userSettingsPage: 'privacy' }));
  }
}

/** Stores the hash of the new password. Only logs a failure: the database already has the new password. */
async function keepHash(hash: string | null): Promise<void> {
  try {
    await (hash ? savePasswordHash(hash) : forgetPasswordHash());
  } catch (error) {
    log.error('storing the hash of the new password failed', error);
  }
}

function isCurrentGiven(current: string): boolean {
  if (!current) log.warn('handleActionRemove: no password given. dropping');
  return current !== '';
}

function isNewPasswordValid(next: string, confirmation: string): boolean {
  if (!next) {
    log.warn('validatePassword needs a password to be given');
    return false;
  }
  const complaint =
    validatePassword(next) ?? (next === confirmation ? null : tr('passwordErrorMatch'));
  if (complaint) showError(complaint);
  return !complaint;
}

async function validatePasswordHash(password: string): Promise<boolean> {
  const hash = getPasswordHash();
  return !hash || matchesHash(password, hash);
}

function showError(text: string): void {
  ToastUtils.pushToastError(NOTICE, text);
}
