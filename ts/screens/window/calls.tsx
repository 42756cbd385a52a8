/** Puts the call into the window. Its screens are loaded with the first one. */
import { lazy, Suspense, useRef } from 'react';
import { getHasOngoingCallWithFocusedConvo } from '../../store/calls/selectors';
import { useAppSelector } from '../../store/hooks';
import { VessaConversation } from '../conversation/VessaConversation';

const LazyLayer = lazy(() => import('../calls/CallLayer'));
const LazyCallArea = lazy(() => import('../calls/windows/InConversationCallContainer'));

export function CallLayer() {
  const hasCall = useAppSelector(state => state.call.ongoingCallStatus !== undefined);
  const hasHadCall = useRef(false);
  hasHadCall.current ||= hasCall;
  return (
    hasHadCall.current && (
      <Suspense>
        <LazyLayer />
      </Suspense>
    )
  );
}

export function ConversationWithCall() {
  const hasCall = useAppSelector(getHasOngoingCallWithFocusedConvo);
  const call = hasCall && (
    <Suspense>
      <LazyCallArea />
    </Suspense>
  );
  return <VessaConversation call={call} />;
}
