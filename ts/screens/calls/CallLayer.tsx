import { CallGoodbyeHost } from './feelings/CallGoodbye';
import { IncomingCallDialog } from './IncomingCall';
import { CallInFullScreenContainer } from './windows/CallInFullScreenContainer';
import { DraggableCallContainer } from './windows/DraggableCallContainer';

/**
 * Shows an incoming call, an ongoing call (in full screen, or in a small frame while its conversation is not
 * open), and the notice that a call has ended.
 */
export default function CallLayer() {
  return (
    <>
      <DraggableCallContainer />
      <CallInFullScreenContainer />
      <IncomingCallDialog />
      <CallGoodbyeHost />
    </>
  );
}
