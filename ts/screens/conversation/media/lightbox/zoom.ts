/** Calculates the zoom of a picture: it is enlarged around its centre, then moved by `x` and `y` pixels. */

export interface View {
  scale: number;
  x: number;
  y: number;
  /** How many double clicks have enlarged the picture. 0 after zooming with the wheel. */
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
/** The relative change of the scale for each unit of the wheel's `deltaY`. */
const ZOOM_SENSITIVITY = 0.002;
const DOUBLE_CLICK_ZOOM_STEPS = [2.5, MAX_SCALE];

/**
 * The size of the picture before zooming, when all of it is visible, and the size of the area in which it is
 * shown.
 */
export interface Frame {
  picture: Size;
  area: Size;
}

/**
 * Returns the view with the scale `target`, or the nearest allowed one. The point of the picture below the
 * pointer stays in place. `pointer` is relative to the centre of the area.
 */
function zoomTo(view: View, target: number, pointer: Point, frame: Frame): View {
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

/** Zooms in by one step, or back to the whole picture after the last step. */
export function zoomByDoubleClick(view: View, pointer: Point, frame: Frame): View {
  const target = DOUBLE_CLICK_ZOOM_STEPS[view.steps];
  // True if the picture was enlarged with the wheel: then a double click shows the whole picture.
  const isElsewhere = view.scale > MIN_SCALE && view.steps === 0;
  if (!target || isElsewhere) return WHOLE;
  return { ...zoomTo(view, target, pointer, frame), steps: view.steps + 1 };
}

export function moveTo(view: View, place: Point, frame: Frame): View {
  return { ...view, ...keepInFrame(place, view.scale, frame) };
}

/** Limits the position, so that the picture covers as much of the area as it can. */
function keepInFrame({ x, y }: Point, scale: number, { picture, area }: Frame): Point {
  const overflowX = Math.max(0, (picture.width * scale - area.width) / 2);
  const overflowY = Math.max(0, (picture.height * scale - area.height) / 2);
  return {
    x: Math.min(Math.max(x, -overflowX), overflowX),
    y: Math.min(Math.max(y, -overflowY), overflowY),
  };
}
