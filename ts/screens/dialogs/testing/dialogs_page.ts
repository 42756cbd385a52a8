/*
 * Puts the application's address and two lookups of past interactions on window, where scripts in
 * the page can reach them.
 */
import '../../../../tests/inbox_page';
import { APP_URL } from '../../../shared/app_url';
import { getCtaInteractionsForCta } from '../../actions/call_to_action/cta_history';
import { getUrlInteractions } from '../../actions/links/url_history';

const dialogs = { APP_URL, getCtaInteractionsForCta, getUrlInteractions };

declare global {
  interface Window {
    dialogs: typeof dialogs;
  }
}

window.dialogs = dialogs;
