/*
 * Lays out the help page: a button that saves the log to the desktop, and links to web pages. The
 * links come from a table, and a click on one goes through a warning dialog instead of opening the
 * address directly.
 */
import { tr } from '../../../localization/locale_tools';
import { APP_URL } from '../../../shared/app_url';
import { type UserSettingsPageState, VessaButtonColor } from '../../../shared/dialogs';
import { saveLogToDesktop } from '../../../shared/page_logger';
import { useAppDispatch } from '../../../store/hooks';
import { showLinkVisitWarningDialog } from '../../common/link_warning';
import { SettingsExternalLinkBasic, SettingsPanelButtonInlineBasic } from '../rows';
import { SettingsPage, SettingsSection } from '../SettingsPage';

/**
 * `id` serves as both the React key and the test id, so it must be unique. `page` must be a key of
 * APP_URL. `as const` keeps the texts and pages as literal types; as plain strings they couldn't
 * be checked against the known tokens and addresses.
 */
const LINKS = [
  { id: 'faq', text: 'helpFAQ', subText: 'helpFAQDescription', page: 'FAQ' },
  {
    id: 'translate',
    text: 'translate',
    subText: 'helpTranslateVessaDescription',
    page: 'TRANSLATE',
  },
  { id: 'feedback', text: 'feedback', subText: 'feedbackDescription', page: 'FEEDBACK' },
  { id: 'support', text: 'helpSupport', subText: 'supportDescription', page: 'SUPPORT' },
] as const;

export function HelpSettingsPage(state: UserSettingsPageState) {
  // Passed on to showLinkVisitWarningDialog, which runs in a click handler, where hooks can't be
  // called.
  const dispatch = useAppDispatch();
  return (
    <SettingsPage state={state}>
      <SettingsSection title={{ token: 'logs' }}>
        <SettingsPanelButtonInlineBasic
          baseDataTestId="export-logs"
          text={{ token: 'helpReportABug' }}
          subText={{ token: 'helpReportABugExportLogsSaveToDesktopDescription' }}
          buttonText={tr('helpReportABugExportLogs')}
          buttonColor={VessaButtonColor.PrimaryDark}
          onClick={saveLogToDesktop}
        />
      </SettingsSection>
      <SettingsSection title={{ token: 'links' }}>
        {LINKS.map(({ id, text, subText, page }) => (
          <SettingsExternalLinkBasic
            key={id}
            baseDataTestId={id}
            text={{ token: text }}
            subText={{ token: subText }}
            onClick={() => showLinkVisitWarningDialog(APP_URL[page], dispatch)}
          />
        ))}
      </SettingsSection>
    </SettingsPage>
  );
}
