/** Shows calls in the window. The code of their screens is loaded when the first call begins. */
import { useRef } from 'react';
import { getHasOngoingCallWithFocusedConvo } from '../../store/calls/selectors';
import { useAppSelector } from '../../store/hooks';
import { DrawLater, loadLater } from '../../ui/loading/load_later';
import { VessaConversation } from '../conversation/VessaConversation';

const layer = loadLater(() => import('../calls/CallLayer'));
const buttons = loadLater(() => import('../calls/controls/CallButtonsInDialog'));
const callArea = loadLater(() => import('../calls/windows/InConversationCallContainer'));

export function CallLayer() {
  const hasCall = useAppSelector(state => state.call.ongoingCallStatus !== undefined);
  const hasHadCall = useRef(false);
  hasHadCall.current ||= hasCall;
  return hasHadCall.current && <DrawLater component={layer} options={{}} />;
}

/** The buttons of the current call that a dialog shows. */
export const CallButtonsInDialog = () => <DrawLater component={buttons} options={{}} />;

export function ConversationWithCall() {
  const hasCall = useAppSelector(getHasOngoingCallWithFocusedConvo);
  return <VessaConversation call={hasCall && <DrawLater component={callArea} options={{}} />} />;
}
