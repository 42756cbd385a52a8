/*
 * Looks up the component for the open settings page and draws it. The page components get the same
 * two values, the page name and `passwordAction`, whether they use them or not. Without a page
 * name nothing is drawn.
 */
import type { ComponentType } from 'react';
import { assertUnreachable } from '../../shared/config_records';
import type { UserSettingsPage, UserSettingsPageState } from '../../shared/dialogs';
import { AppearanceSettingsPage } from './appearance/AppearanceSettingsPage';
import { BlockedContactsSettingsPage } from './blocked/BlockedContactsSettingsPage';
import { ConversationSettingsPage } from './conversations/ConversationSettingsPage';
import { HelpSettingsPage } from './help/HelpSettingsPage';
import { DefaultSettingPage } from './home/DefaultSettingPage';
import { VessaNetworkPage } from './network/VessaNetworkPage';
import { NotificationsSettingsPage } from './notifications/NotificationsSettingsPage';
import { EditPasswordSettingsPage } from './password/EditPasswordSettingsPage';
import { PreferencesSettingsPage } from './preferences/PreferencesSettingsPage';
import { PrivacySettingsPage } from './privacy/PrivacySettingsPage';
import { RecoveryPasswordSettingsPage } from './recovery_password/RecoveryPasswordSettingsPage';

/**
 * The `Record` type requires an entry for each `UserSettingsPage`, so a new page name doesn't
 * compile until its component is added here.
 */
const PAGES: Record<UserSettingsPage, ComponentType<UserSettingsPageState>> = {
  default: DefaultSettingPage,
  privacy: PrivacySettingsPage,
  password: EditPasswordSettingsPage,
  notifications: NotificationsSettingsPage,
  conversations: ConversationSettingsPage,
  'blocked-contacts': BlockedContactsSettingsPage,
  appearance: AppearanceSettingsPage,
  preferences: PreferencesSettingsPage,
  help: HelpSettingsPage,
  'recovery-password': RecoveryPasswordSettingsPage,
  network: VessaNetworkPage,
};

/** Draws the open settings page. */
export default function UserSettingsDialog(state: Partial<UserSettingsPageState>) {
  const { userSettingsPage, passwordAction } = state;
  // The props are partial, so the name may be missing. This check also narrows its type for the
  // lookup below.
  if (!userSettingsPage) return null;
  // By its type the lookup always succeeds. The fallback is for a name outside the type at run
  // time, and the cast is needed because the compiler still sees a valid page name there.
  const Page =
    PAGES[userSettingsPage] ??
    assertUnreachable(userSettingsPage as never, `Unknown user settings page: ${userSettingsPage}`);
  return <Page userSettingsPage={userSettingsPage} passwordAction={passwordAction} />;
}
