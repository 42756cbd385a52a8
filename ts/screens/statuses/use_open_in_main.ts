import { useAppDispatch } from '../../store/hooks';
import { sectionActions } from '../../store/section/slice';
import { setUi } from './status_ui';

/** Returns `setUi` for use in the list. In a small window the main panel then replaces the list. */
export function useOpenInMain(): typeof setUi {
  const dispatch = useAppDispatch();
  return fields => {
    setUi(fields);
    dispatch(sectionActions.setIsMainInFront(true));
  };
}
