/** Classes that define how a widget shows keyboard focus. */
import styles from './focus_visible.module.css';

export const focusVisibleOutline = styles.outline;
/** A ring close to the element, for icons without a frame. */
export const focusVisibleCloseOutline = styles.closeOutline;
export const focusVisibleBoxShadowInset = styles.shadowInset;
export const focusVisibleBoxShadowOutset = styles.shadowOutset;
/**
 * For buttons that contain only a picture: draws the focus ring over the picture, which would cover the usual
 * ring.
 */
export const focusVisibleOverPicture = styles.overPicture;
/** Removes the focus ring from widgets that show keyboard focus in another way. */
export const focusVisibleDisabled = styles.disabled;
