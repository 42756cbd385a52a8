import { useAppDispatch } from '../../store/hooks';
import { sectionActions } from '../../store/section/slice';
import { setWalletView, type WalletView } from './wallet_state';

/** From the pane: in a small window the view takes its place. */
export function useOpenView(): (view: WalletView) => void {
  const dispatch = useAppDispatch();
  return view => {
    setWalletView(view);
    dispatch(sectionActions.setIsMainInFront(true));
  };
}
