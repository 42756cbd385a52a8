import { CallGoodbyeHost } from './feelings/CallGoodbye';
import { IncomingCallDialog } from './IncomingCall';
import { CallInFullScreenContainer } from './windows/CallInFullScreenContainer';
import { DraggableCallContainer } from './windows/DraggableCallContainer';

/**
 * Shows an incoming call, an ongoing call in full screen or outside its conversation, and the goodbye after a
 * call.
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
