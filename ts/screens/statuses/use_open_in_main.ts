import { useAppDispatch } from '../../store/hooks';
import { sectionActions } from '../../store/section/slice';
import { setUi } from './status_ui';

/** Returns a function like `setUi` that also shows the main panel. In a small window it replaces the list. */
export function useOpenInMain(): typeof setUi {
  const dispatch = useAppDispatch();
  return fields => {
    setUi(fields);
    dispatch(sectionActions.setIsMainInFront(true));
  };
}
