/*
 * Draws a row of colour dots that work as one radio group and saves a click through chooseLook,
 * which brings the old look back if the switch fails.
 */
import type { CSSProperties } from 'react';
import { RadioDot } from '../../../ui/buttons/RadioDot';
import { usePrimaryColor } from '../../../ui/themes/current_theme';
import { switchPrimaryColorTo } from '../../../ui/themes/switch_theme';
import { getPrimaryColors } from '../../../ui/themes/tables/primary_colors';
import styles from './appearance.module.css';
import { chooseLook } from './choose_look';

/** The choice of the primary colour. The current one has a ring. */
export function PrimaryColorSwitcher() {
  const current = usePrimaryColor();
  return (
    <div className={styles.colors} role="radiogroup">
      {getPrimaryColors().map(({ id, color, ariaLabel }) => {
        // Custom properties carry the colours into the dot. React's style type doesn't list such
        // names, hence the cast below.
        const look = {
          '--primary-color': color,
          '--radio-border-color': id === current ? 'var(--text-primary-color)' : 'transparent',
        };
        // All dots get `selected`, so that prop doesn't tell which colour is current. `isChosen`
        // and the ring do.
        return (
          <RadioDot
            key={id}
            selected
            isChosen={id === current}
            diameterRadioBorder={35}
            ariaLabel={ariaLabel}
            tabIndex={0}
            style={look as CSSProperties}
            onClick={() => chooseLook(() => switchPrimaryColorTo(id))}
          />
        );
      })}
    </div>
  );
}
