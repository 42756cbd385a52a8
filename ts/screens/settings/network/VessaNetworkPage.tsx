import type { UserSettingsPageState } from '../../../shared/dialogs';
import { getAppDispatch } from '../../../store/hooks';
import { networkDataActions, useDataIsStale } from '../../../store/network/network_data';
import { useLastRefreshedTimestamp } from '../../../store/network/network_page';
import { focusVisibleOutline } from '../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { SettingsPage } from '../SettingsPage';
import { useIsBusy } from './figures';
import { LastRefreshedText } from './LastRefreshedText';
import { NetworkSection } from './NetworkSection';
import styles from './network.module.css';
import { StakeSection } from './StakeSection';

/** Who carries our messages, and what their network is worth. */
export function VessaNetworkPage(state: UserSettingsPageState) {
  const isStale = useDataIsStale();
  const isBusy = useIsBusy();
  const lastRefreshed = useLastRefreshedTimestamp();
  return (
    <SettingsPage state={state} extraRightButton={<ReloadButton loading={isBusy} />}>
      <div className={styles.page}>
        <NetworkSection />
        <StakeSection />
        {!isStale && !isBusy && lastRefreshed !== 0 && <LastRefreshedText />}
      </div>
    </SettingsPage>
  );
}

function ReloadButton({ loading }: { loading: boolean }) {
  const dispatch = getAppDispatch();
  return (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.REFRESH_CW}
      iconSize="medium"
      iconColor="var(--text-primary-color)"
      focusVisibleEffect={focusVisibleOutline}
      ariaLabel="Refresh"
      dataTestId="refresh-button"
      disabled={loading}
      onClick={() => void dispatch(networkDataActions.refreshInfoFromVessServer())}
    />
  );
}
