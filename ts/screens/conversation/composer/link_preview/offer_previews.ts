import { SettingsKey } from '../../../../data/settings_key';
import { Storage } from '../../../../data/storage';
import { VessaButtonColor } from '../../../../shared/dialogs';
import { updateConfirmModal } from '../../../../store/dialogs/slice';
import { dispatch } from '../../../../store/page_store';

const LONGEST_URL = 2083;
const SCHEMES = ['http:', 'https:', 'ftp:'];

/** Asked once, of whoever pastes a link: previews tell a site that somebody is about to share it. */
export function showLinkSharingConfirmationModalDialog(pastedText: string): void {
  const { settingsLinkPreview, hasLinkPreviewPopupBeenDisplayed } = SettingsKey;
  if (!isURL(pastedText)) return;
  if (Storage.get(settingsLinkPreview) || Storage.get(hasLinkPreviewPopupBeenDisplayed)) return;
  const dismiss = () => {
    void Storage.put(hasLinkPreviewPopupBeenDisplayed, true);
    dispatch(updateConfirmModal(null));
  };
  dispatch(
    updateConfirmModal({
      title: { token: 'linkPreviewsEnable' },
      i18nMessage: { token: 'linkPreviewsFirstDescription' },
      okText: { token: 'enable' },
      okTheme: VessaButtonColor.Danger,
      onClickOk: () => window.setSettingValue(settingsLinkPreview, true),
      onClickClose: dismiss,
    }),
  );
}

/** Nothing but one address. */
function isURL(text: string): boolean {
  if (text.length >= LONGEST_URL || /\s/.test(text) || !URL.canParse(text)) return false;
  const { protocol, hostname } = new URL(text);
  const isHost = hostname === 'localhost' || /\.([a-z]{2,}|xn--[a-z\d-]+|\d+)$/i.test(hostname);
  return SCHEMES.includes(protocol) && isHost;
}
