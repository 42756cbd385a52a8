import { useEffect } from 'react';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { getIsAppFocused } from '../../../store/section/selectors';
import { sectionActions } from '../../../store/section/slice';

/** Tells the store whether the window has the focus. Used by one component, others read the store. */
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
