/** Title and parent of each settings page. */
import { tr } from '../../localization/locale_tools';
import { assertUnreachable } from '../../shared/config_records';
import type { UserSettingsPage, UserSettingsPageState } from '../../shared/dialogs';
import { userSettingsModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';

/**
 * The hooks accept a missing state: the title is then that of the default page, and there is no
 * back or close action.
 */
type State = UserSettingsPageState | null | undefined;

/**
 * The satisfies clause demands a rule for each page, so a page added to the type doesn't compile
 * without one. A null parent marks the top page, which has no way back. From "blocked-contacts"
 * the way back leads to "conversations", then to "default".
 */
const RULES = {
  default: { title: 'vessaSettings', parent: null },
  privacy: { title: 'vessaPrivacy', parent: 'default' },
  password: { title: 'passwordSet', parent: 'privacy' },
  notifications: { title: 'vessaNotifications', parent: 'default' },
  conversations: { title: 'vessaConversations', parent: 'default' },
  'blocked-contacts': { title: 'conversationsBlockedContacts', parent: 'conversations' },
  appearance: { title: 'vessaAppearance', parent: 'default' },
  preferences: { title: 'preferences', parent: 'default' },
  help: { title: 'vessaHelp', parent: 'default' },
  'recovery-password': { title: 'vessaRecoveryPassword', parent: 'default' },
  network: { title: 'networkName', parent: 'default' },
} as const satisfies Record<UserSettingsPage, { title: string; parent: UserSettingsPage | null }>;

export function useUserSettingsTitle(state: State): string {
  if (!state) return tr(RULES.default.title);
  // Looked up before passwordAction is considered, so an unknown page is reported even when the
  // action would decide the title.
  const { title } = findRule(state, "useTitleFromPage doesn't support this page");
  if (state.passwordAction === 'change') return tr('passwordChange');
  if (state.passwordAction === 'remove') return tr('passwordRemove');
  return tr(title);
}

export function useUserSettingsBackAction(state: State): (() => void) | undefined {
  const dispatch = useAppDispatch();
  const rule = state && findRule(state, 'useBackActionFromPage: invalid userSettingsPage');
  const parent = rule?.parent;
  return parent ? () => dispatch(userSettingsModal({ userSettingsPage: parent })) : undefined;
}

export function useUserSettingsCloseAction(state: State): (() => void) | null {
  // Stays above the early return, because React needs the same hooks to run on each render.
  const dispatch = useAppDispatch();
  if (!state) return null;
  // Called only for its check; the rule itself isn't needed.
  findRule(state, 'useCloseActionFromPage: invalid userSettingsPage');
  return () => dispatch(userSettingsModal(null));
}

/**
 * The types rule out a missing rule, so the fallback matters only if the state holds an unknown
 * page at run time.
 */
function findRule({ userSettingsPage }: UserSettingsPageState, complaint: string) {
  return RULES[userSettingsPage] ?? assertUnreachable(userSettingsPage as never, complaint);
}
