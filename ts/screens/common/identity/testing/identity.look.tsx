/*
 * Shows sample renderings of identity components and of highlighted search excerpts, all fed with
 * fixed data. One store, passed down through `Provider`, serves every sample.
 */
import { Provider } from 'react-redux';
import { createStore } from '../../../../store/store';
import { Samples } from '../../../../ui/testing/samples';
import { HelpDeskButton } from '../../HelpDeskButton';
import { MessageBodyHighlight } from '../../message_text/MessageBodyHighlight';
import { AccountIdPill } from '../AccountIdPill';
import { QRView } from '../QRView';
import { VessaIDNotEditable } from '../VessaIDNotEditable';

/**
 * The 16 hex digits repeated 4 times give 64. With a prefix such as `05`, that makes the 66
 * characters that `MessageBodyHighlight` expects of an account id.
 */
const ID = '0123456789abcdef'.repeat(4);
const store = createStore();

export default function Identity() {
  // The second excerpt has nothing between its markers. The highlighter needs at least one
  // character there, so this text takes its fallback through `MessageBody`.
  return (
    <Provider store={store}>
      <Samples title="AccountIdPill, VessaIDNotEditable, HelpDeskButton">
        {(['ours', 'theirs', 'blinded'] as const).map(type => (
          <div key={type} style={{ width: 240 }}>
            <AccountIdPill accountType={type} />
          </div>
        ))}
        <VessaIDNotEditable vessaId={`15${ID}`} displayType="blinded" />
        <VessaIDNotEditable
          vessaId={`05${ID}`}
          displayType="2lines"
          tooltipNode={<HelpDeskButton iconSize="small" />}
        />
      </Samples>
      <Samples title="QRView">
        <QRView vessaID={`05${ID}`} onExit={() => {}} />
      </Samples>
      <Samples title="MessageBodyHighlight">
        <MessageBodyHighlight
          text="...bring <<left>>bread<<right>> and <<left>>butter<<right>>, 👋 https://example.org"
          isPublic={false}
        />
        <MessageBodyHighlight text="nothing <<left>><<right>> was found" isPublic={false} />
      </Samples>
    </Provider>
  );
}
