/** Classes with which a widget chooses how it looks while it has the focus by the keyboard. */
import styles from './focus_visible.module.css';

export const focusVisibleOutline = styles.outline;
/** For glyphs without a frame of their own. */
export const focusVisibleCloseOutline = styles.closeOutline;
export const focusVisibleBoxShadowInset = styles.shadowInset;
export const focusVisibleBoxShadowOutset = styles.shadowOutset;
/** For widgets that show it some other way. */
export const focusVisibleDisabled = styles.disabled;
