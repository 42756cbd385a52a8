/*
 * Shows a split view with a short text in each pane, inside an outlined flex box that gives it 500
 * by 700 pixels.
 */
import { SplitViewContainer } from '../layout/SplitViewContainer';
import { Samples } from './samples';

export default function SplitViews() {
  return (
    <Samples title="Split view">
      <div style={{ display: 'flex', width: 500, height: 700, outline: '1px solid' }}>
        <SplitViewContainer
          top={<div style={{ flexGrow: 1 }}>A call</div>}
          bottom={<div style={{ flexGrow: 1 }}>Messages</div>}
          disableTop={false}
          edgeLabel="Height of the call"
        />
      </div>
    </Samples>
  );
}
