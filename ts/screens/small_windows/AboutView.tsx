/*
 * Shows the app's name, version and build details, with links to the release notes, the website
 * and the legal texts. The props are getters that are called during each render, and their results
 * become lines of text. Empty lines are dropped, and the rest are drawn as buttons that copy their
 * own text.
 */
import { tr } from '../../localization/locale_tools';
import { APP_URL } from '../../shared/app_url';
import { VessaButtonType } from '../../shared/dialogs';
import { CopyToClipboardButton } from '../../ui/buttons/CopyToClipboard';
import { VessaToastContainer } from '../../ui/toasts/VessaToastContainer';
import styles from './small_windows.module.css';

interface AboutViewProps {
  getVersion: () => string;
  getOSRelease: () => string;
  /**
   * May return undefined; the line then shows the translated word for "unknown" in place of the
   * hash.
   */
  getCommitHash: () => string | undefined;
  getEnvironment: () => string;
  getAppInstance: () => string | undefined;
}

/** The content of the "About" window. A click on a line copies it, for bug reports. */
export function AboutView(about: AboutViewProps) {
  const version = about.getVersion();
  const environment = about.getEnvironment();
  // Production is the normal case and is not named. With the environment "test" and the instance
  // "2" the line is "test - 2". In production without an instance both parts are empty, so the
  // joined text is '' and the line is left out below.
  const profile = [environment === 'production' ? '' : environment, about.getAppInstance()];
  const lines = [
    tr('systemInformationDesktop', { information: about.getOSRelease() }),
    tr('commitHashDesktop', { hash: about.getCommitHash() || tr('unknown') }),
    profile.filter(Boolean).join(' - '),
  ];
  return (
    <main className={`${styles.window} ${styles.about}`}>
      <img src="/images/vessa/vessa_icon.png" alt="" width={200} height={200} draggable={false} />
      <h1>Zelto App</h1>
      <Line text={tr('updateVersion', { version })} />
      <a href={`${APP_URL.RELEASE_NOTES}${version}`}>{tr('updateReleaseNotes')}</a>
      {lines.filter(Boolean).map(line => (
        <Line key={line} text={line} />
      ))}
      <a href={APP_URL.WEBSITE}>{APP_URL.WEBSITE}</a>
      <a href={APP_URL.PRIVACY_POLICY}>{tr('onboardingPrivacy')}</a>
      <a href={APP_URL.TERMS_OF_SERVICE}>{tr('onboardingTos')}</a>
      <VessaToastContainer />
    </main>
  );
}

const Line = ({ text }: { text: string }) => (
  <CopyToClipboardButton text={text} buttonType={VessaButtonType.Simple} />
);
