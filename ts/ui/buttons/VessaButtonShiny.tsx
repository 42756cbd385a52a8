/*
 * Puts a `VessaButton` into a container that carries the gleam's layout. The button fills the
 * container unless `width` is given, so its size is normally set through `shinyContainerStyle`.
 */
import type { CSSProperties } from 'react';
import styles from './shiny.module.css';
import { VessaButton, type VessaButtonProps } from './VessaButton';

interface VessaButtonShinyProps extends VessaButtonProps {
  shinyContainerStyle?: CSSProperties;
}

/** The main button of a dialog, with an animated gleam. */
export function VessaButtonShiny({ shinyContainerStyle, ...button }: VessaButtonShinyProps) {
  return (
    <div className={styles.container} style={shinyContainerStyle}>
      <VessaButton
        width="100%"
        {...button}
        className={`${styles.shiny} ${button.className ?? ''}`}
      />
    </div>
  );
}
