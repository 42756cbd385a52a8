/*
 * Picks the content from two settings, a storage flag and the number of conversations in the left
 * pane. A just created account gets its own greeting, and otherwise the general welcome appears.
 * An empty list adds a line and one or two texts below the greeting, and the note on encryption
 * ends the view in either case.
 */
import { SettingsKey } from '../../data/settings_key';
import { isSignWithRecoveryPhrase } from '../../data/storage';
import { tr } from '../../localization/locale_tools';
import { getLeftPaneConversationIdsCount } from '../../store/conversations/list';
import { useAppSelector } from '../../store/hooks';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { Localizer } from '../../ui/text/Localizer';
import styles from './empty_message_view.module.css';
import { useSetting } from './hooks/use_setting';

/** The content of the main panel while no conversation is open. */
export function EmptyMessageView() {
  // The hook stands to the left of && so that it runs in every render. On the right, it would be
  // skipped whenever the storage check gave false, and React needs the same hooks in the same
  // order each time.
  const isFirstVisit =
    useSetting(SettingsKey.showOnboardingAccountJustCreated, true) && !isSignWithRecoveryPhrase();
  const hasNoChats = useAppSelector(getLeftPaneConversationIdsCount) === 0;
  // Has an effect only while the list is empty: the text then says that conversations are being
  // fetched, and the hint about the plus button is held back.
  const isFetching = useSetting(SettingsKey.isFirstMergeMissing);
  return (
    <div className={styles.view}>
      {isFirstVisit ? <AccountCreated /> : <ZeltoWelcome />}
      {hasNoChats && (
        <>
          <hr className={styles.rule} />
          <p>{tr(isFetching ? 'conversationsFetching' : 'conversationsNone')}</p>
          {!isFetching && <p className={styles.hint}>{tr('onboardingHitThePlusButton')}</p>}
        </>
      )}
      <p className={styles.note}>
        <ZeltoIcon icon="lock" size={13} color="var(--zl-faint)" />
        Your personal messages are end-to-end encrypted
      </p>
    </div>
  );
}

function AccountCreated() {
  return (
    <>
      <span className={styles.party} role="img" aria-label="party popper emoji">
        🎉
      </span>
      <h1>{tr('onboardingAccountCreated')}</h1>
      <p className={styles.welcome}>
        <Localizer token="onboardingBubbleWelcomeToVessa" emoji="👋" />
      </p>
    </>
  );
}

function ZeltoWelcome() {
  return (
    <>
      <img
        className={styles.icon}
        src="/images/vessa/vessa_icon.png"
        alt=""
        width={96}
        height={96}
        draggable={false}
      />
      <h1>Zelto App for computer</h1>
      <p className={styles.text} dir="auto">
        Message and call anyone by their Zeltoline, right from your computer. Everything stays in
        step with Zelto App on your phone.
      </p>
    </>
  );
}
