import { useAppDispatch } from '../../store/hooks';
import { sectionActions, type ZeltoTab } from '../../store/section/slice';

/** A section opens without anything over its pane. */
export function useOpenZeltoTab(): (tab: ZeltoTab) => void {
  const dispatch = useAppDispatch();
  return tab => {
    dispatch(sectionActions.resetLeftOverlayMode());
    dispatch(sectionActions.setZeltoTab(tab));
  };
}
