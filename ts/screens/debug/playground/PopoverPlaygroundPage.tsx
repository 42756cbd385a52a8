import { type ReactNode, useRef, useState } from 'react';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { SimpleVessaInput } from '../../../ui/inputs/SimpleVessaInput';
import type { Placing } from '../../../ui/popover/place_popover';
import { useTriggerPosition } from '../../../ui/popover/trigger_position';
import { VessaPopoverContent } from '../../../ui/popover/VessaPopoverContent';
import { VessaTooltip } from '../../../ui/popover/VessaTooltip';
import { VessaHtmlRenderer } from '../../../ui/text/VessaHtmlRenderer';
import { useForceUpdate } from '../../common/hooks/use_force_update';
import styles from '../debug.module.css';
import { FlagToggle } from '../flag_controls';

const ROWS = ['top', 'bottom'] as const;
const COLUMNS = [
  { horizontalPosition: 'left', label: 'Left' },
  { horizontalPosition: 'center', label: 'Center' },
  { horizontalPosition: 'right', label: 'Right' },
] as const;

/** Shows popovers in all positions, also at the edges of the window. */
export function PopoverPlaygroundPage() {
  const forceUpdate = useForceUpdate();
  const [content, setContent] = useState('Popover content');
  const [areTooltipsOpen, setAreTooltipsOpen] = useState(true);
  const [arePopoversOpen, setArePopoversOpen] = useState(false);
  const text = <VessaHtmlRenderer html={content} />;
  return (
    <>
      <h2>Flags</h2>
      <FlagToggle flag="showPopoverAnchors" forceUpdate={forceUpdate} />
      <h2>Settings</h2>
      <p>
        You can change the popover content with this input. It will parse HTML tags like &lt;br&gt;.
        You may need to move the mouse to trigger a re-render after some input changes.
      </p>
      <SimpleVessaInput placeholder="content" value={content} onValueChanged={setContent} />
      <h2>Tooltip</h2>
      <h3>Controlled</h3>
      <VessaButton onClick={() => setAreTooltipsOpen(!areTooltipsOpen)}>
        {areTooltipsOpen ? 'Close' : 'Open'}
      </VessaButton>
      <TooltipGrid content={text} open={areTooltipsOpen} />
      <h3>Hover</h3>
      <TooltipGrid content={text} />
      <h2>Popover</h2>
      <h3>Controlled</h3>
      <VessaButton onClick={() => setArePopoversOpen(!arePopoversOpen)}>
        {arePopoversOpen ? 'Close' : 'Open'}
      </VessaButton>
      <PopoverGrid open={arePopoversOpen}>{text}</PopoverGrid>
    </>
  );
}

type Place = Pick<Placing, 'horizontalPosition' | 'verticalPosition'>;

function Grid({ renderCell }: { renderCell: (place: Place, label: string) => ReactNode }) {
  return (
    <div style={{ width: '100%' }}>
      {ROWS.map(verticalPosition => (
        <div key={verticalPosition} className={styles.triggers}>
          {COLUMNS.map(({ horizontalPosition, label }) => (
            <div key={label}>{renderCell({ horizontalPosition, verticalPosition }, label)}</div>
          ))}
        </div>
      ))}
    </div>
  );
}

function TooltipGrid({ content, open }: { content: ReactNode; open?: boolean }) {
  return (
    <Grid
      renderCell={(place, label) => (
        <VessaTooltip {...place} content={content} open={open}>
          <div className={styles.trigger}>{label}</div>
        </VessaTooltip>
      )}
    />
  );
}

function PopoverGrid(popover: { open: boolean; children: ReactNode }) {
  return (
    <Grid renderCell={(place, label) => <PopoverCell {...place} {...popover} label={label} />} />
  );
}

interface PopoverCellProps extends Place {
  open: boolean;
  children: ReactNode;
  label: string;
}

function PopoverCell({ label, ...popover }: PopoverCellProps) {
  const trigger = useRef<HTMLDivElement>(null);
  const triggerPosition = useTriggerPosition(trigger);
  return (
    <>
      <div ref={trigger} className={styles.trigger}>
        {label}
      </div>
      <VessaPopoverContent {...popover} triggerPosition={triggerPosition} />
    </>
  );
}
