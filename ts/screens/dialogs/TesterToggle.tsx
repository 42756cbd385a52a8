/*
 * Draws a labelled switch, or nothing while the feature flag for testers is off. It keeps no
 * state: the caller owns the value and must change it in onToggle.
 */
import { VessaToggle } from '../../ui/buttons/VessaToggle';
import { getFeatureFlag } from '../../util/feature_flags';

interface TesterToggleProps {
  label: string;
  active: boolean;
  onToggle: () => void;
}

/** A switch for an unreleased group feature. Only testers see it. */
export function TesterToggle({ label, active, onToggle }: TesterToggleProps) {
  if (!getFeatureFlag('useClosedGroupV2QAButtons')) return null;
  return (
    <div style={{ display: 'flex', justifyContent: 'space-between', width: '100%' }}>
      {label}
      <VessaToggle active={active} ariaLabel={label} onClick={onToggle} />
    </div>
  );
}
