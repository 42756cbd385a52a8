/*
 * A button that opens the privacy page of the user settings, for wallet errors that need the user
 * to sign in.
 */
import { userSettingsModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';
import { PillButton } from '../../ui/kit/kit';

export function SignInButton() {
  const dispatch = useAppDispatch();
  const openSignIn = () => dispatch(userSettingsModal({ userSettingsPage: 'privacy' }));
  return <PillButton onClick={openSignIn}>Sign in</PillButton>;
}
