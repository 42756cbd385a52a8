import { useEffect } from 'react';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { getIsAppFocused } from '../../../store/section/selectors';
import { sectionActions } from '../../../store/section/slice';

/** Keeps the store's flag in step with the window. One component of the window does so for all. */
export function useAppIsFocused(): boolean {
  const dispatch = useAppDispatch();
  useEffect(() => {
    const report = () => dispatch(sectionActions.setIsAppFocused(document.hasFocus()));
    report();
    window.addEventListener('focus', report);
    window.addEventListener('blur', report);
    return () => {
      window.removeEventListener('focus', report);
      window.removeEventListener('blur', report);
    };
  }, [dispatch]);
  return useAppSelector(getIsAppFocused);
}
