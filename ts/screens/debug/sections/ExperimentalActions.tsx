import { useAppDispatch } from '../../../store/hooks';
import { networkDataActions } from '../../../store/network/network_data';
import { resetExperiments } from '../../../store/released_features/slice';
import { DebugButton } from '../DebugButton';
import { DebugMenuSection } from '../DebugMenuSection';
import type { ForceUpdate } from '../flags';

export function ExperimentalActions({ forceUpdate }: { forceUpdate: ForceUpdate }) {
  const dispatch = useAppDispatch();
  const reset = async () => {
    await dispatch(resetExperiments());
    forceUpdate();
  };
  return (
    <DebugMenuSection title="Experimental Actions 🚨" rowWrap>
      <DebugButton onClick={reset}>Reset experiments</DebugButton>
      <DebugButton onClick={() => dispatch(networkDataActions.fetchInfoFromVessServer())}>
        Network Info Request (Force)
      </DebugButton>
    </DebugMenuSection>
  );
}
