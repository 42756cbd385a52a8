/*
 * Renders every exported drawing as a sample, in a box that supplies the two colours. Exports of a
 * module are listed alphabetically, so `NodeGraph10` follows `NodeGraph1`.
 */
import type { CSSProperties } from 'react';
import { Samples } from '../../../../../ui/testing/samples';
import * as drawings from '../node_graphs';

/**
 * The cast is needed because `CSSProperties` does not know custom properties.
 */
const place = {
  width: 153,
  '--c1': 'var(--primary-color)',
  '--c2': 'var(--text-primary-color)',
} as CSSProperties;

export default function NodeGraphs() {
  return (
    <Samples title="NodeGraph1 to NodeGraph10">
      {Object.entries(drawings).map(([name, Drawing]) => (
        <div key={name} style={place}>
          <Drawing />
        </div>
      ))}
    </Samples>
  );
}
