import { type CSSProperties, useEffect, useRef } from 'react';
import { Storage } from '../../../data/storage';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { showContextMenu } from '../../../ui/menus/context_menus';
import { Menu, VessaContextMenuContainerItemsCentered } from '../../../ui/menus/Menu';
import { MenuItem } from '../../../ui/menus/MenuItem';
import { GenericPanelButtonWithAction } from '../../../ui/panel_rows/rows_with_action';
import { H9 } from '../../../ui/text/Heading';
import { ZOOM_FACTOR } from '../../../util/constants';
import { useForceUpdate } from '../../common/hooks/use_force_update';
import { RowText } from '../rows';
import styles from './appearance.module.css';

const REDRAW_MS = 500;
const MENU_ID = 'zoom-factor-menu';
const MENU_RISE = 75;
/** The menus' own look leaves room for icons, and keeps its colours for entries under the pointer. */
const MENU_STYLE = { width: '100px', minWidth: '100px', maxHeight: '200px' };
const CURRENT_ENTRY_STYLE = {
  backgroundColor: 'var(--primary-color)',
  '--zl-label': 'var(--message-bubble-outgoing-text-color)',
} as CSSProperties;

const { SETTING, MIN, MAX, STEP, DEFAULT } = ZOOM_FACTOR;
const zoomFactorValues = Array.from(
  { length: (MAX - MIN) / STEP + 1 },
  (_, index) => MIN + index * STEP,
);

const readZoomFactor = () => Storage.get<number>(SETTING) || DEFAULT;

export function ZoomFactorPicker() {
  const forceUpdate = useForceUpdate();
  // keys and the mouse wheel change it too
  useEffect(() => {
    const timer = setInterval(forceUpdate, REDRAW_MS);
    return () => clearInterval(timer);
  }, [forceUpdate]);
  const actionArea = useRef<HTMLDivElement>(null);
  const current = readZoomFactor();
  return (
    <>
      <GenericPanelButtonWithAction
        textElement={
          <RowText
            baseDataTestId="zoom-factor"
            text={{ token: 'zoomFactor' }}
            subText={{ token: 'zoomFactorDescription' }}
          />
        }
        rowDataTestId="zoom-factor-settings-row"
        onClick={event => {
          if (!actionArea.current) return;
          const { left, top, width, height } = actionArea.current.getBoundingClientRect();
          const position = { x: left + width / 2, y: top + height / 2 - MENU_RISE };
          showContextMenu({ id: MENU_ID, event, position });
        }}
        actionElement={
          <div ref={actionArea} className={styles.zoom}>
            <LucideIcon
              unicode={LUCIDE_ICONS_UNICODE.CHEVRON_DOWN}
              iconSize="small"
              iconColor="var(--text-primary-color)"
            />
            <H9>{current}%</H9>
          </div>
        }
      />
      <ZoomFactorMenuPicker
        currentZoomFactor={current}
        onChoose={value => void setZoomFactor(value).then(forceUpdate)}
      />
    </>
  );
}

interface ZoomFactorMenuPickerProps {
  currentZoomFactor: number;
  onChoose: (value: number) => void;
}

function ZoomFactorMenuPicker({ currentZoomFactor, onChoose }: ZoomFactorMenuPickerProps) {
  return (
    <VessaContextMenuContainerItemsCentered>
      <Menu
        id={MENU_ID}
        data-scrolls
        style={MENU_STYLE}
        onVisibilityChange={isVisible => isVisible && requestAnimationFrame(goToCurrentEntry)}
      >
        {zoomFactorValues.map(value => (
          <MenuItem
            key={value}
            style={value === currentZoomFactor ? CURRENT_ENTRY_STYLE : undefined}
            onClick={() => onChoose(value)}
          >
            {value}%
          </MenuItem>
        ))}
      </Menu>
    </VessaContextMenuContainerItemsCentered>
  );
}

/** The menu itself goes there by its keys, so that the next one goes on from that entry. */
function goToCurrentEntry(): void {
  const position = zoomFactorValues.indexOf(readZoomFactor());
  if (position < 0) return;
  for (let step = 0; step <= position; step++) {
    window.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown' }));
  }
  document.activeElement?.scrollIntoView({ block: 'center' });
}

async function setZoomFactor(value: number): Promise<void> {
  if (!Number.isFinite(value) || value < 0) throw new Error('setZoomFactor: value not valid');
  await Storage.put(SETTING, value);
  window.updateZoomFactor();
}
