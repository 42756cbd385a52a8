import { SettingsKey } from '../../../../data/settings_key';
import { Storage } from '../../../../data/storage';
import { isURL } from '../../../../messaging/link_previews/is_url';
import { confirmFirst } from '../../../actions/confirm';

/**
 * Offers to turn on link previews when the user pastes a link, until the user has declined once. Previews are
 * off by default, because fetching one tells the site that somebody is about to share the link.
 */
export function showLinkSharingConfirmationModalDialog(pastedText: string): void {
  const { settingsLinkPreview, hasLinkPreviewPopupBeenDisplayed } = SettingsKey;
  if (!isURL(pastedText)) return;
  if (Storage.get(settingsLinkPreview) || Storage.get(hasLinkPreviewPopupBeenDisplayed)) return;
  confirmFirst({
    title: { token: 'linkPreviewsEnable' },
    i18nMessage: { token: 'linkPreviewsFirstDescription' },
    okText: { token: 'enable' },
    onClickOk: () => Storage.put(settingsLinkPreview, true),
    onClickClose: () => void Storage.put(hasLinkPreviewPopupBeenDisplayed, true),
  });
}
