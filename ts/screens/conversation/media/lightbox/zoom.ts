/** How a picture lies in the viewer: enlarged around its middle, then moved by so many pixels of the screen. */

export interface View {
  scale: number;
  x: number;
  y: number;
  /** by the double clicks since the picture was whole */
  steps: number;
}

export interface Size {
  width: number;
  height: number;
}

export interface Point {
  x: number;
  y: number;
}

export const WHOLE: View = { scale: 1, x: 0, y: 0, steps: 0 };

const MIN_SCALE = 1;
const MAX_SCALE = 10;
/** For each unit by which a wheel turns. */
const ZOOM_SENSITIVITY = 0.002;
const DOUBLE_CLICK_ZOOM_STEPS = [2.5, MAX_SCALE];

/** Both sizes are those that they have on the screen while the picture is whole. */
export interface Frame {
  picture: Size;
  area: Size;
}

/** The pointer is given from the middle of the area, and what lies under it stays there. */
export function zoomTo(view: View, target: number, pointer: Point, frame: Frame): View {
  const scale = Math.min(Math.max(target, MIN_SCALE), MAX_SCALE);
  if (scale === MIN_SCALE) return WHOLE;
  const growth = scale / view.scale;
  const x = pointer.x - growth * (pointer.x - view.x);
  const y = pointer.y - growth * (pointer.y - view.y);
  return { ...keepInFrame({ x, y }, scale, frame), scale, steps: 0 };
}

export function zoomByWheel(view: View, deltaY: number, pointer: Point, frame: Frame): View {
  return zoomTo(view, view.scale * (1 - deltaY * ZOOM_SENSITIVITY), pointer, frame);
}

/** Step by step as far as it goes, and back. */
export function zoomByDoubleClick(view: View, pointer: Point, frame: Frame): View {
  const target = DOUBLE_CLICK_ZOOM_STEPS[view.steps];
  // enlarged by the wheel
  const isElsewhere = view.scale > MIN_SCALE && view.steps === 0;
  if (!target || isElsewhere) return WHOLE;
  return { ...zoomTo(view, target, pointer, frame), steps: view.steps + 1 };
}

export function moveTo(view: View, place: Point, frame: Frame): View {
  return { ...view, ...keepInFrame(place, view.scale, frame) };
}

/** No further than the picture's edges reach. */
function keepInFrame({ x, y }: Point, scale: number, { picture, area }: Frame): Point {
  const overflowX = Math.max(0, (picture.width * scale - area.width) / 2);
  const overflowY = Math.max(0, (picture.height * scale - area.height) / 2);
  return {
    x: Math.min(Math.max(x, -overflowX), overflowX),
    y: Math.min(Math.max(y, -overflowY), overflowY),
  };
}
