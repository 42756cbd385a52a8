import { lazy, Suspense, useEffect } from 'react';
import { ToastUtils } from '../../shared/notices';
import { useUserSettingsModal } from '../../store/dialogs/hooks';
import { userSettingsModal } from '../../store/dialogs/slice';
import { getAppDispatch } from '../../store/hooks';
import { EmbeddedModalContext } from '../../ui/dialog/frame_contexts';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { EmptyMessageView } from '../common/EmptyMessageView';
import { useZeltoSettingsView } from './wallpaper/settings_view';
import { WallpaperPicker } from './wallpaper/WallpaperPicker';

const loadPages = () => import('./UserSettingsDialog');
const UserSettingsDialog = lazy(loadPages);

/** Beside the pane: the open page. */
export function SettingsMain() {
  const dispatch = getAppDispatch();
  const page = useUserSettingsModal();
  const view = useZeltoSettingsView();
  // before anybody has chosen one
  useEffect(() => void loadPages(), []);
  if (!page) return view === 'wallpaper' ? <WallpaperPicker /> : <EmptyMessageView />;
  return (
    <ErrorBoundary
      key={page.userSettingsPage}
      name={`settings: ${page.userSettingsPage}`}
      onError={() => {
        dispatch(userSettingsModal(null));
        ToastUtils.pushGenericError();
      }}
    >
      <EmbeddedModalContext value>
        <Suspense>
          <UserSettingsDialog {...page} />
        </Suspense>
      </EmbeddedModalContext>
    </ErrorBoundary>
  );
}
