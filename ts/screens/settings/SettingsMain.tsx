/*
 * Chooses what to show beside the settings pane: the open page, or else the wallpaper picker or an
 * empty view. The page comes from the store and the view from a hook of its own. Pages load lazily
 * and are drawn inside an error boundary.
 */
import { useEffect } from 'react';
import { ToastUtils } from '../../shared/notices';
import { useUserSettingsModal } from '../../store/dialogs/hooks';
import { userSettingsModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';
import { EmbeddedModalContext } from '../../ui/dialog/frame_contexts';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { DrawLater, loadLater } from '../../ui/loading/load_later';
import { EmptyMessageView } from '../common/EmptyMessageView';
import { useZeltoSettingsView } from './wallpaper/settings_view';
import { WallpaperPicker } from './wallpaper/WallpaperPicker';

const pages = loadLater(() => import('./UserSettingsDialog'));

/** The open page, shown beside the settings pane. */
export function SettingsMain() {
  const dispatch = useAppDispatch();
  const page = useUserSettingsModal();
  const view = useZeltoSettingsView();
  // Loads the code of the pages before the user opens one.
  useEffect(() => void pages.load(), []);
  // An open page wins over the wallpaper view, so the picker appears only after the page is
  // closed.
  if (!page) return view === 'wallpaper' ? <WallpaperPicker /> : <EmptyMessageView />;
  return (
    <ErrorBoundary
      key={page.userSettingsPage}
      name={`settings: ${page.userSettingsPage}`}
      onError={() => {
        // Closing the page takes the failed content off the screen. The boundary also has the page
        // name as its key, so another page starts with a new one.
        dispatch(userSettingsModal(null));
        ToastUtils.pushGenericError();
      }}
    >
      <EmbeddedModalContext value>
        <DrawLater component={pages} options={page} />
      </EmbeddedModalContext>
    </ErrorBoundary>
  );
}
