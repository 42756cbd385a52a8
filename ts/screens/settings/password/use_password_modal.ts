import { useEffect, useState } from 'react';
import { getPasswordHash } from '../../../data/storage';
import { updateEnterPasswordModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';

interface Handlers {
  onSuccess?: () => void;
  onClose?: () => void;
}

/** Asks for the application password once, as the screen opens. Without one the screen is free. */
export function usePasswordModal({ onSuccess, onClose }: Handlers) {
  const dispatch = useAppDispatch();
  const [hasPassword] = useState(() => Boolean(getPasswordHash()));
  const [passwordValid, setPasswordValid] = useState(!hasPassword);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only once
  useEffect(() => {
    if (!hasPassword) return undefined;
    dispatch(
      updateEnterPasswordModal({ setPasswordValid, onClickOk: onSuccess, onClickClose: onClose }),
    );
    // whoever leaves the screen is asked no longer
    return () => void dispatch(updateEnterPasswordModal(null));
  }, []);
  return { hasPassword, passwordValid };
}
