import { useAppDispatch } from '../../store/hooks';
import { sectionActions } from '../../store/section/slice';
import { setUi } from './status_ui';

/** From the pane: in a small window, what is opened takes its place. */
export function useOpenInMain(): typeof setUi {
  const dispatch = useAppDispatch();
  return fields => {
    setUi(fields);
    dispatch(sectionActions.setIsMainInFront(true));
  };
}
