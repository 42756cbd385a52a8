/*
 * Puts lookups of past interactions on window, along with a function that draws a component
 * through DrawLater.
 */
import '../../../../tests/inbox_page';
import { createRoot } from 'react-dom/client';
import { APP_URL } from '../../../shared/app_url';
import { DrawLater } from '../../../ui/loading/load_later';
import { getCtaInteractionsForCta } from '../../actions/call_to_action/cta_history';
import { getUrlInteractions } from '../../actions/links/url_history';

const dialogs = {
  APP_URL,
  getCtaInteractionsForCta,
  getUrlInteractions,
  /** Draws a component whose code arrives right after the first attempt to draw it. */
  drawJustLoaded(text: string): void {
    let component: (() => string) | undefined;
    const get = () => {
      // The value is read before it is set, so the first call returns undefined and later calls
      // return a component that draws the text. That is why load has nothing to do.
      const former = component;
      component = () => text;
      return former;
    };
    const root = createRoot(document.body.appendChild(document.createElement('div')));
    root.render(<DrawLater component={{ get, load: async () => {} }} options={{}} />);
  },
};

declare global {
  interface Window {
    dialogs: typeof dialogs;
  }
}

window.dialogs = dialogs;
