import { useAppDispatch } from '../../store/hooks';
import { sectionActions } from '../../store/section/slice';
import { setWalletView, type WalletView } from './wallet_state';

/** Returns a function that opens a view of the wallet. In a small window the view replaces the pane. */
export function useOpenView(): (view: WalletView) => void {
  const dispatch = useAppDispatch();
  return view => {
    setWalletView(view);
    dispatch(sectionActions.setIsMainInFront(true));
  };
}
