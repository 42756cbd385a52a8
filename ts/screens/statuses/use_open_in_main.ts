import { useAppDispatch } from '../../store/hooks';
import { sectionActions } from '../../store/section/slice';
import { setUi } from './status_ui';

/**
 * Returns a function like `setUi` that also shows the main panel. In a small window, the panel replaces the
 * list of statuses.
 */
export function useOpenInMain(): typeof setUi {
  const dispatch = useAppDispatch();
  return fields => {
    setUi(fields);
    dispatch(sectionActions.setIsMainInFront(true));
  };
}
