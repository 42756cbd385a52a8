import { useEffect, useState } from 'react';
import { getPasswordHash } from '../../../data/storage';
import { updateEnterPasswordModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';

interface Handlers {
  onSuccess?: () => void;
  onClose?: () => void;
}

/** Asks for the application password when the screen opens, if one is set. */
export function usePasswordModal({ onSuccess, onClose }: Handlers) {
  const dispatch = useAppDispatch();
  const [hasPassword] = useState(() => Boolean(getPasswordHash()));
  const [passwordValid, setPasswordValid] = useState(!hasPassword);
  // biome-ignore lint/correctness/useExhaustiveDependencies: asks only once
  useEffect(() => {
    if (!hasPassword) return undefined;
    dispatch(
      updateEnterPasswordModal({ setPasswordValid, onClickOk: onSuccess, onClickClose: onClose }),
    );
    // Close the dialog when the user leaves the screen.
    return () => void dispatch(updateEnterPasswordModal(null));
  }, []);
  return { hasPassword, passwordValid };
}
