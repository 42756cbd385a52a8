/*
 * Shows the current zoom as a settings row and lets the user pick another value from a menu that
 * opens over the row's right-hand part. The row and the menu are separate elements, tied together
 * by MENU_ID. A choice goes from the menu entry through runAction to setZoomFactor, which stores
 * it and then has the window apply it. The stored setting feeds both the percentage in the row and
 * the highlighted entry.
 */
import { type CSSProperties, useRef } from 'react';
import { Storage } from '../../../data/storage';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { showContextMenu } from '../../../ui/menus/context_menus';
import { Menu, VessaContextMenuContainerItemsCentered } from '../../../ui/menus/Menu';
import { MenuItem } from '../../../ui/menus/MenuItem';
import { GenericPanelButtonWithAction } from '../../../ui/panel_rows/rows_with_action';
import { H9 } from '../../../ui/text/Heading';
import { ZOOM_FACTOR } from '../../../util/constants';
import { runAction } from '../../actions/run_action';
import { useSetting } from '../../common/hooks/use_setting';
import { RowText } from '../rows';
import styles from './appearance.module.css';

const MENU_ID = 'zoom-factor-menu';
/**
 * Pixels by which the menu opens above the middle of the action area.
 */
const MENU_RISE = 75;
/** Makes the menu narrower than others, which leave room for icons. */
const MENU_STYLE = { width: '100px', minWidth: '100px', maxHeight: '200px' };
const CURRENT_ENTRY_STYLE = {
  backgroundColor: 'var(--primary-color)',
  '--zl-label': 'var(--message-bubble-outgoing-text-color)',
} as CSSProperties;

const { SETTING, DEFAULT, MIN, MAX, STEP } = ZOOM_FACTOR;
/**
 * Both ends are included, hence the + 1. With MIN 60, MAX 200 and STEP 20, for example, the length
 * is 140 / 20 + 1 = 8 and the values run from 60 to 200. STEP has to divide the range evenly, or
 * the list ends below MAX.
 */
const zoomFactorValues = Array.from(
  { length: (MAX - MIN) / STEP + 1 },
  (_, index) => MIN + index * STEP,
);

export function ZoomFactorPicker() {
  const actionArea = useRef<HTMLDivElement>(null);
  const current = useSetting(SETTING, DEFAULT);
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
          // The ref is null until the element is mounted, and there is nothing to place the menu
          // on then.
          if (!actionArea.current) return;
          const { left, top, width, height } = actionArea.current.getBoundingClientRect();
          // Starts from the centre of the action area. With left 600, width 80, top 300 and height
          // 40, the menu opens at x 640 and y 320 - 75 = 245.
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
        onChoose={value => runAction(() => setZoomFactor(value))}
      />
    </>
  );
}

interface ZoomFactorMenuPickerProps {
  currentZoomFactor: number;
  onChoose: (value: number) => void;
}

/**
 * Holds no state: the caller passes the current value in and gets the choice back. The entry that
 * equals the current value gets aria-current, which focusCurrentEntry searches for, so the two
 * must change together.
 */
function ZoomFactorMenuPicker({ currentZoomFactor, onChoose }: ZoomFactorMenuPickerProps) {
  return (
    <VessaContextMenuContainerItemsCentered>
      <Menu
        id={MENU_ID}
        data-scrolls
        style={MENU_STYLE}
        onVisibilityChange={isVisible => isVisible && requestAnimationFrame(focusCurrentEntry)}
      >
        {zoomFactorValues.map(value => (
          <MenuItem
            key={value}
            aria-current={value === currentZoomFactor}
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

/** Focuses the current entry, so that the arrow keys start there. */
function focusCurrentEntry(): void {
  // Finds nothing if the stored zoom isn't one of the listed steps. The optional calls below then
  // do nothing, and the menu opens without a focused entry.
  const entry = document.querySelector<HTMLElement>(
    `[data-menu-id="${MENU_ID}"] [aria-current="true"]`,
  );
  entry?.focus();
  entry?.scrollIntoView({ block: 'center' });
}

async function setZoomFactor(value: number): Promise<void> {
  // Refuses NaN, infinite and negative numbers before anything is stored. The limits MIN and MAX
  // aren't checked here; they hold because the menu offers just the values between them.
  if (!Number.isFinite(value) || value < 0) throw new Error('setZoomFactor: value not valid');
  await Storage.put(SETTING, value);
  // Gets no value as an argument, so the new one has to be stored first.
  window.updateZoomFactor();
}
