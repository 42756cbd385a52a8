/**
 * Pictures of small networks: `NodeGraph3` has three nodes. The parent element sets the colours: `--c1` for
 * nodes and frame, `--c2` for links.
 */
import type { ComponentProps, ReactNode } from 'react';
import { type Network, networks } from './networks';

const RING_WIDTH = 1.5;
/**
 * Measured from the edge of the disc to the middle of the ring's stroke. A node of radius 10 has
 * its ring from 12.25 to 13.75, which leaves a gap of 2.25. Links end at the same distance, so the
 * ring painted later covers their ends.
 */
const RING_DISTANCE = 3;

/**
 * `NetworkSection` finds these by name, and the samples render every export of this module, so
 * anything exported here must be a drawing of this kind.
 */
export const NodeGraph1 = createDrawing(1);
export const NodeGraph2 = createDrawing(2);
export const NodeGraph3 = createDrawing(3);
export const NodeGraph4 = createDrawing(4);
export const NodeGraph5 = createDrawing(5);
export const NodeGraph6 = createDrawing(6);
export const NodeGraph7 = createDrawing(7);
export const NodeGraph8 = createDrawing(8);
export const NodeGraph9 = createDrawing(9);
export const NodeGraph10 = createDrawing(10);

/**
 * Returns a component that builds its shapes at the first render and keeps them in the closure, so
 * all instances of one drawing share them. Props are spread after the fixed attributes and can
 * override them.
 */
function createDrawing(nodeCount: number) {
  let parts: ReactNode;
  return (props: ComponentProps<'svg'>) => {
    // The list starts with the one-node network, hence the index minus 1. Waiting for the first
    // render matters: `LINK_LOOK` is a constant defined further down, and using it while the
    // exports above are being created would throw. The filter id contains the node count because
    // ids are shared by the whole document.
    parts ??= drawParts(networks[nodeCount - 1], `${nodeCount}_svg__a`);
    return (
      <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 140" aria-hidden="true" {...props}>
        {parts}
      </svg>
    );
  };
}

/**
 * Links come first so that the nodes are painted over them. Nodes are keyed by position, so two
 * nodes of one network must not have the same centre.
 */
function drawParts({ nodes, links }: Network, glowId: string): ReactNode {
  return (
    <>
      <path d={links.map(link => drawLink(nodes, link)).join('')} {...LINK_LOOK} />
      <rect x="1" y="1" width="158" height="138" rx="7.55" fill="none" stroke="var(--c1)" />
      <g filter={`url(#${glowId})`}>
        {nodes.map(([x, y, radius]) => (
          <g key={`${x} ${y}`}>
            <circle cx={x} cy={y} r={radius} fill="var(--c1)" />
            <circle
              cx={x}
              cy={y}
              r={radius + RING_DISTANCE}
              fill="none"
              stroke="var(--c1)"
              strokeWidth={RING_WIDTH}
            />
          </g>
        ))}
      </g>
      <defs>
        <Glow id={glowId} />
      </defs>
    </>
  );
}

const LINK_LOOK = { fill: 'none', stroke: 'var(--c2)', strokeWidth: 2.5 };

/** Returns the path of a line between the edges of two circles. */
function drawLink(nodes: Network['nodes'], [from, to]: Network['links'][number]): string {
  const [x1, y1, radius1] = nodes[from];
  const [x2, y2, radius2] = nodes[to];
  const length = Math.hypot(x2 - x1, y2 - y1);
  // The direction as a vector of length 1. Two nodes at the same point would make the length 0 and
  // the coordinates NaN.
  const [stepX, stepY] = [(x2 - x1) / length, (y2 - y1) / length];
  const [start, end] = [radius1 + RING_DISTANCE, radius2 + RING_DISTANCE];
  // For nodes of radius 7 at (20, 20) and (60, 50), the length is 50, the step (0.8, 0.6) and both
  // distances 10. The line runs from (28, 26) to (52, 44), as "M28.0 26.0L52.0 44.0".
  const points = [x1 + stepX * start, y1 + stepY * start, x2 - stepX * end, y2 - stepY * end];
  const [fromX, fromY, toX, toY] = points.map(value => value.toFixed(1));
  return `M${fromX} ${fromY}L${toX} ${toY}`;
}

/** An SVG filter that draws a white glow around the shapes, but not on them. */
function Glow({ id }: { id: string }) {
  // The steps depend on their order, since one without `in` takes the result before it. Alpha is
  // multiplied until even faint pixels are solid, then the shape is widened and blurred, the solid
  // shape is cut out, and the rest is coloured white at 35 percent. The enlarged region keeps the
  // blur from being clipped.
  return (
    <filter id={id} x="-100%" y="-100%" width="300%" height="300%" colorInterpolationFilters="sRGB">
      <feFlood floodOpacity="0" result="background" />
      <feColorMatrix
        in="SourceAlpha"
        values="0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 127 0"
        result="solid"
      />
      <feMorphology in="solid" operator="dilate" radius="3" />
      <feGaussianBlur stdDeviation="8.2" />
      <feComposite in2="solid" operator="out" />
      <feColorMatrix values="0 0 0 0 1 0 0 0 0 1 0 0 0 0 1 0 0 0 0.35 0" />
      <feBlend in2="background" result="halo" />
      <feBlend in="SourceGraphic" in2="halo" />
    </filter>
  );
}
