import { CallGoodbyeHost } from './feelings/CallGoodbye';
import { IncomingCallDialog } from './IncomingCall';
import { CallInFullScreenContainer } from './windows/CallInFullScreenContainer';
import { DraggableCallContainer } from './windows/DraggableCallContainer';

/** Everything that a call shows above the window. */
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
