import { useAppDispatch } from '../../store/hooks';
import { sectionActions, type ZeltoTab } from '../../store/section/slice';

/** Returns a function that opens a section, and closes an overlay that covers its list. */
export function useOpenZeltoTab(): (tab: ZeltoTab) => void {
  const dispatch = useAppDispatch();
  return tab => {
    dispatch(sectionActions.resetLeftOverlayMode());
    dispatch(sectionActions.setZeltoTab(tab));
  };
}
