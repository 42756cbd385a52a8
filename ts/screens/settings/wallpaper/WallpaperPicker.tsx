/*
 * Shows the page where the user picks the chat wallpaper, as one button with a small sample chat
 * for each entry of WALLPAPERS. The marked choice is local state that starts from
 * chosenWallpaper(). A click marks the new choice at once, then stores it through chooseWallpaper,
 * then reads the stored value back. Closing clears the shared settings view and takes the main
 * panel out of the front.
 */
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useAppDispatch } from '../../../store/hooks';
import { sectionActions } from '../../../store/section/slice';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { chooseWallpaper, chosenWallpaper } from '../../../ui/look/wallpaper';
import { useIsDarkTheme } from '../../../ui/themes/current_theme';
import { listenToPixelRatio } from '../../../ui/wallpapers/pixel_ratio';
import { WALLPAPERS, type WallpaperId, wallpaperCss } from '../../../ui/wallpapers/wallpaper_css';
import { runAction } from '../../actions/run_action';
import { useEscBlurThenHandler } from '../../common/keyboard/use_esc_blur_then_handler';
import { setZeltoSettingsView } from './settings_view';
import styles from './wallpaper.module.css';

export function WallpaperPicker() {
  const dispatch = useAppDispatch();
  // The function itself is passed, so React calls it for the first render only. Later changes
  // reach this state just through choose.
  const [chosen, setChosen] = useState(chosenWallpaper);
  // The returned ratio is not used. The subscription is here to render again when the pixel ratio
  // changes, for example when the window moves to another screen, so that each Preview calls
  // wallpaperCss again.
  useSyncExternalStore(listenToPixelRatio, () => devicePixelRatio);
  // The div has tabIndex -1: focus() works on it, but Tab doesn't stop there.
  const page = useRef<HTMLDivElement>(null);
  // Move the focus here, so that Tab continues in this page.
  useEffect(() => page.current!.focus(), []);
  // Both steps are needed: the first removes this page, the second lets a small window go back
  // from the main panel.
  const close = () => {
    setZeltoSettingsView(undefined);
    dispatch(sectionActions.setIsMainInFront(false));
  };
  useEscBlurThenHandler(() => {
    close();
    return true;
  });
  // Errors are not caught here. They pass through to runAction, which wraps the call in the click
  // handler.
  const choose = async (id: WallpaperId) => {
    setChosen(id);
    try {
      await chooseWallpaper(id);
    } finally {
      // Runs after a success and after a failure. If "B" was clicked while "A" is stored and
      // storing fails, the mark goes from B back to A.
      setChosen(chosenWallpaper());
    }
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for the fields of a form
    <div
      ref={page}
      role="group"
      aria-labelledby="wallpaper-title"
      className={`${styles.page} ${focusVisibleDisabled}`}
      tabIndex={-1}
    >
      <div className={styles.content}>
        <div className={styles.header}>
          <h1 id="wallpaper-title">Chat wallpaper</h1>
          <button type="button" className={styles.close} aria-label="Close" onClick={close}>
            <ZeltoIcon icon="close" />
          </button>
        </div>
        <p className={styles.subtitle}>
          <bdi>Shown behind every chat, in light and dark.</bdi>
        </p>
        <div className={styles.choices}>
          {WALLPAPERS.map(({ id, label, blurb }) => (
            <button
              key={id}
              type="button"
              className={styles.choice}
              aria-pressed={id === chosen}
              onClick={() => runAction(() => choose(id))}
            >
              <Preview id={id} />
              <span className={styles.caption}>
                <span className={styles.words}>
                  <span className={styles.label}>{label}</span>
                  <span className={styles.blurb}>{blurb}</span>
                </span>
                {id === chosen && <ZeltoIcon icon="check" color="var(--zl-accent)" />}
              </span>
            </button>
          ))}
        </div>
      </div>
    </div>
  );
}

/** A small chat with the wallpaper. */
function Preview({ id }: { id: string }) {
  // Read here and not passed in, so that the samples follow a change of the theme while the page
  // is open.
  const isDark = useIsDarkTheme();
  const { color, image, size, repeat } = wallpaperCss(id, isDark);
  return (
    <span
      className={styles.preview}
      style={{
        backgroundColor: color,
        backgroundImage: image,
        backgroundSize: size,
        backgroundRepeat: repeat,
      }}
    >
      <span className={styles.incoming} style={{ top: '30%', width: '58%' }} />
      <span className={styles.outgoing} style={{ top: '50%', width: '58%' }} />
      <span className={styles.incoming} style={{ top: '70%', width: '42%' }} />
    </span>
  );
}
