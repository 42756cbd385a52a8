/*
 * Draws every stage and both overlays at once, filled with sample values, so that their looks can
 * be compared. Each frame creates its own `Flow` and sets its sample state before the first
 * drawing. The overlays get frames of their own, without the sample values of the stages.
 */
import { useState } from 'react';
import { Flow, type FlowState } from '../flow';
import { StageScreen } from '../StageScreen';
import { STAGES } from '../stages';
import { RestoringOverlay, SuccessOverlay } from '../stages/overlays';
import { Root } from '../ZeltoOnboarding';

/**
 * The last of the 13 words repeats the eleventh, so the quiz has a duplicate to remove.
 */
const PRIVATE_KEY =
  'cousin pegs ought ablaze session nifty patio suede apology kiwi payment opacity payment';

/** Sample values for all stages. */
const PROGRESS: Partial<FlowState> = {
  username: 'amaka',
  line: {
    number: '09738152794',
    username: 'amaka',
    hold: '',
    privateKey: PRIVATE_KEY,
    seed: new Uint8Array(16),
  },
  password: 'correct horse',
  typedLine: '09 738 152 794',
  error: 'Something is wrong here.',
};

/** All stages and overlays side by side. */
export default function Onboarding() {
  return (
    <div style={{ display: 'flex', flexWrap: 'wrap', gap: 12 }}>
      {STAGES.map(stage => (
        <Frame key={stage} changes={{ ...PROGRESS, stage }} />
      ))}
      <Frame changes={{ isRestoring: true }} />
      <Frame changes={{ win: { title: 'Great choice', subtitle: '@amaka' } }} />
    </div>
  );
}

function Frame({ changes }: { changes: Partial<FlowState> }) {
  // The initializer creates the flow once per frame, so a new render keeps it and doesn't apply
  // `changes` again.
  const [flow] = useState(() => {
    const newFlow = new Flow();
    newFlow.set(changes);
    return newFlow;
  });
  const { win, isRestoring } = flow.state;
  return (
    <div style={{ width: 400, height: 700 }}>
      <Root>
        <StageScreen flow={flow} state={flow.state} />
        {isRestoring && <RestoringOverlay />}
        {win && <SuccessOverlay win={win} onFinish={() => {}} />}
      </Root>
    </div>
  );
}
