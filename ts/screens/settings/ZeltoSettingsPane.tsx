/*
 * Draws our profile and the rows that lead to the settings pages. Most rows use `open`, which puts
 * a page name into the store, and `SettingsMain` draws that page. The wallpaper picker isn't such
 * a page but a separate view, so the two handlers keep the page and the view from competing.
 * `ProfileCard` collects its own data and gets only a click handler.
 */
import { SettingsKey } from '../../data/settings_key';
import { refreshZeltolineIdentity } from '../../network/lines/line_identity';
import { prettyZeltoline } from '../../network/lines/zeltoline';
import type { UserSettingsPage } from '../../shared/dialogs';
import { useOurConversationUsername } from '../../store/conversations/hooks';
import { updateDeleteAccountModal, userSettingsModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';
import { sectionActions } from '../../store/section/slice';
import { useOurPkStr } from '../../store/user/selectors';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { ELITE_AMBER_DEEP } from '../../ui/kit/amber';
import { DererEvedu } from '../../ui/kit/Crown';
import { Card, GroupedPane, LargeTitle, ListRow, SectionLabel } from '../../ui/kit/kit';
import { useOpenZeltoTab } from '../actions/open_tab';
import { Avatar } from '../common/avatar/Avatar';
import { useSetting } from '../common/hooks/use_setting';
import { useOurZeltoline, useZeltolineIdentity } from '../common/hooks/use_zeltoline';
import styles from './settings_pane.module.css';
import { setZeltoSettingsView } from './wallpaper/settings_view';

/** Our profile, and a row for each settings page. */
export function ZeltoSettingsPane() {
  const dispatch = useAppDispatch();
  const openTab = useOpenZeltoTab();
  // When this is true, the "Wallet & Keys" row is left out, and the pane has no other row for the
  // recovery password page.
  const isRecoveryPasswordHidden = useSetting(SettingsKey.hideRecoveryPassword);
  // Returns a click handler, so calling `open('privacy')` while drawing opens nothing yet.
  const open = (userSettingsPage: UserSettingsPage) => () => {
    // Leaves the wallpaper view, or `SettingsMain` would go back to the picker once the page is
    // closed.
    setZeltoSettingsView(undefined);
    dispatch(userSettingsModal({ userSettingsPage }));
  };
  const openWallpapers = () => {
    // `SettingsMain` prefers an open page to the picker, so the page must be closed or the picker
    // would stay hidden behind it.
    dispatch(userSettingsModal(null));
    setZeltoSettingsView('wallpaper');
    // The picker isn't opened through `userSettingsModal`, so this handler sets the flag for the
    // main area itself; `open` doesn't touch it.
    dispatch(sectionActions.setIsMainInFront(true));
  };
  // Two rows don't open a page: "Transactions" switches to the wallet tab, and "Log out" only
  // dispatches the state of the delete account modal, so the click by itself doesn't log out.
  return (
    <GroupedPane>
      <LargeTitle>Settings</LargeTitle>
      <ProfileCard onClick={open('default')} />

      <SectionLabel>Account</SectionLabel>
      <Card>
        <ListRow icon="receipt" label="Transactions" onClick={() => openTab('wallet')} />
      </Card>

      <SectionLabel>Settings</SectionLabel>
      <Card>
        <ListRow icon="settings" label="General" onClick={open('preferences')} />
        <ListRow icon="paletteRound" label="Appearance" onClick={open('appearance')} />
        <ListRow icon="securityShield" label="Privacy" onClick={open('privacy')} />
        {!isRecoveryPasswordHidden && (
          <ListRow
            icon="key"
            label="Wallet & Keys"
            value="Export"
            onClick={open('recovery-password')}
          />
        )}
        <ListRow icon="bell" label="Notification Settings" onClick={open('notifications')} />
        <ListRow icon="chat" label="Chats" onClick={open('conversations')} />
        <ListRow icon="image" label="Chat wallpaper" onClick={openWallpapers} />
        <ListRow icon="block" label="Blocked" onClick={open('blocked-contacts')} />
      </Card>

      <SectionLabel>Support</SectionLabel>
      <Card>
        <ListRow icon="headset" label="Customer Service & Support" onClick={open('help')} />
        <ListRow icon="wifi" label="Network" onClick={open('network')} />
        <ListRow
          icon="logout"
          label="Log out"
          danger
          onClick={() => dispatch(updateDeleteAccountModal({}))}
        />
      </Card>
    </GroupedPane>
  );
}

/**
 * The whole card is one button. The name is always drawn, while the username, the elite line and
 * the Zeltoline each appear only if they are known.
 */
function ProfileCard({ onClick }: { onClick: () => void }) {
  const us = useOurPkStr();
  const name = useOurConversationUsername();
  // May be empty, so the fields below are read with `?.`. Our own Zeltoline comes from a separate
  // hook and can show without an identity.
  const identity = useZeltolineIdentity(us, refreshZeltolineIdentity);
  const line = useOurZeltoline();
  // Each `bdi` isolates the direction of its text, so a name or number keeps its order beside
  // right-to-left text.
  return (
    <Card>
      <button type="button" className={styles.profile} aria-label="Your profile" onClick={onClick}>
        <Avatar pubkey={us} size={68} />
        <div className={styles.lines}>
          <div className={styles.name}>{name}</div>
          {identity?.username && (
            <div className={styles.username}>
              <bdi>@{identity.username}</bdi>
            </div>
          )}
          {identity?.eliteLine && (
            <div className={styles.elite} style={{ color: ELITE_AMBER_DEEP }}>
              <DererEvedu size={16} />
              <bdi>Rerod line {prettyZeltoline(identity.eliteLine)}</bdi>
            </div>
          )}
          {line && (
            <div className={styles.line}>
              <bdi>
                Zeltoline <span className={styles.number}>{prettyZeltoline(line)}</span>
              </bdi>
            </div>
          )}
        </div>
        <ZeltoIcon icon="keyboardArrowRight" size={22} color="var(--zl-faint)" />
      </button>
    </Card>
  );
}
