import { CallGoodbyeHost } from './feelings/CallGoodbye';
import { IncomingCallDialog } from './IncomingCall';
import { CallInFullScreenContainer } from './windows/CallInFullScreenContainer';
import { DraggableCallContainer } from './windows/DraggableCallContainer';

/** What a call shows over the window; nothing without one. */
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
