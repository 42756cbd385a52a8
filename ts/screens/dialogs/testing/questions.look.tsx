/*
 * Renders several dialogs with fixed sample props on one page. Each entry of a table becomes a
 * titled sample 420 pixels wide, and all of them share one store.
 */
import { Provider } from 'react-redux';
import { CTAVariant, VessaButtonColor } from '../../../shared/dialogs';
import { createStore } from '../../../store/store';
import { EmbeddedModalContext } from '../../../ui/dialog/frame_contexts';
import { Samples } from '../../../ui/testing/samples';
import VessaCTA from '../call_to_action/VessaCTA';
import VessaConfirm from '../confirm/VessaConfirm';
import KeyboardShortcutsModal from '../keyboard_shortcuts/KeyboardShortcutsModal';
import OpenUrlModal from '../open_link/OpenUrlModal';

/**
 * Created once when the module loads, so a new render keeps its state. What one dialog dispatches
 * is visible to the others.
 */
const store = createStore();

/**
 * The keys serve as React keys and as titles, so the two VessaCTA variants need different ones.
 * The name and the URL contain markup characters on purpose: the samples show whether such input
 * appears as text or changes the layout.
 */
const DIALOGS = {
  VessaConfirm: (
    <VessaConfirm
      title={{ token: 'warning' }}
      showExitIcon
      i18nMessage={{ token: 'blockDescription', name: 'Ada <b> & Bo' }}
      warningMessage={{ token: 'urlOpenBrowser' }}
      okText={{ token: 'block' }}
      okTheme={VessaButtonColor.Danger}
      radioOptions={{
        items: [
          { value: 'one', label: 'The first' },
          { value: 'two', label: 'Not to be had', disabled: true },
        ],
      }}
    />
  ),
  OpenUrlModal: <OpenUrlModal urlToOpen="https://example.org/a?b=<i>c</i>&d/" />,
  'VessaCTA, generic': <VessaCTA variant={CTAVariant.DONATE_GENERIC} />,
  'VessaCTA, appeal': <VessaCTA variant={CTAVariant.DONATE_APPEAL} />,
  KeyboardShortcutsModal: <KeyboardShortcutsModal />,
};

/** Draws the dialogs embedded in the page instead of above it, so that all are visible at once. */
export default function Callbacks() {
  return (
    <Provider store={store}>
      {Object.entries(DIALOGS).map(([name, dialog]) => (
        <Samples key={name} title={name}>
          <div style={{ width: 420 }}>
            <EmbeddedModalContext value>{dialog}</EmbeddedModalContext>
          </div>
        </Samples>
      ))}
    </Provider>
  );
}
