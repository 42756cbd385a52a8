/** For developers: shows the points by which a popover is placed. */
import type { placePopover, Size } from './place_popover';
import { TIP_LENGTH } from './place_popover';
import type { TriggerPosition } from './trigger_position';

interface PopoverAnchorsProps extends ReturnType<typeof placePopover> {
  trigger: TriggerPosition;
  content: Size;
  isTooltip?: boolean;
  verticalPosition?: 'top' | 'bottom';
}

export function PopoverAnchors(props: PopoverAnchorsProps) {
  const { x, y, tailOffset, anchorX, allowedArea, trigger, content, isTooltip } = props;
  const isBottomPreferred = props.verticalPosition === 'bottom';
  const tailY = isBottomPreferred ? y - content.height : y + content.height;
  const { minX, minY, maxX, maxY } = allowedArea;
  return (
    <>
      {drawArea('allowedArea', 'red', {
        x: minX,
        y: minY,
        width: maxX - minX,
        height: maxY - minY,
      })}
      {drawArea('triggerArea', 'orange', trigger)}
      {drawArea('popoverContentArea', 'purple', { x, y, ...content })}
      {isTooltip && drawPoint('offset', 'green', x + tailOffset, tailY - TIP_LENGTH / 2)}
      {isTooltip &&
        drawPoint(
          'offset-center',
          'green',
          x + tailOffset + TIP_LENGTH / 2,
          tailY + (isBottomPreferred ? trigger.height : 0),
        )}
      {drawPoint('anchorX', 'purple', anchorX, trigger.y)}
      {drawPoint('triggerPos', 'red', trigger.x, trigger.y)}
      {drawPoint('anchorPos', 'blue', x, y)}
    </>
  );
}

function drawArea(title: string, color: string, { x, y, width, height }: TriggerPosition) {
  const look = { left: x, top: y, width, height, border: `2px solid ${color}` };
  return <div title={title} style={{ ...MARK, ...look, pointerEvents: 'none' }} />;
}

function drawPoint(title: string, color: string, x: number, y: number) {
  return (
    <div
      title={title}
      style={{ ...MARK, left: x - 2, top: y + 2, width: 4, height: 4, backgroundColor: color }}
    />
  );
}

const MARK = { position: 'fixed', zIndex: 9999, boxSizing: 'border-box' } as const;
