import { useAppDispatch } from '../../store/hooks';
import { sectionActions, type ZeltoTab } from '../../store/section/slice';

/**
 * Returns a function that opens a section of the window, for example that of calls. It also closes an open
 * overlay, which would cover the section's list.
 */
export function useOpenZeltoTab(): (tab: ZeltoTab) => void {
  const dispatch = useAppDispatch();
  return tab => {
    dispatch(sectionActions.resetLeftOverlayMode());
    dispatch(sectionActions.setZeltoTab(tab));
  };
}
