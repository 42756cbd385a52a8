/**
 * A page that shows widgets in the application's own main window. Every file `testing/NAME.look.tsx` is a
 * section: its default export is the component to render.
 */
import type { ComponentType } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { getPrimaryColor, getTheme, type Look } from '../themes/current_theme';
import { showLook, switchThemeTo } from '../themes/switch_theme';
import styles from './gallery.module.css';

export interface Scene extends Partial<Look> {
  section: string;
  direction?: 'ltr' | 'rtl';
  /** The zoom factor, such as 1.5 for 150 %. */
  zoom?: number;
}

const files = import.meta.glob<ComponentType>('../../**/testing/*.look.tsx', {
  import: 'default',
  eager: true,
});
const sections = Object.fromEntries(
  Object.entries(files).map(([file, Section]) => [/([^/]+)\.look\.tsx$/.exec(file)![1], Section]),
);

const root = createRoot(addPlace());

const gallery = {
  sections: Object.keys(sections),
  switchThemeTo,

  /** Resolves once the section is painted and its animations have ended. */
  async show({ section, direction = 'ltr', zoom = 1, ...look }: Scene): Promise<void> {
    await window.setZoomFactor(zoom);
    document.body.classList.toggle('rtl', direction === 'rtl');
    showLook({ theme: getTheme(), primaryColor: getPrimaryColor(), ...look });
    const Section = sections[section];
    // Remove the old section first, because some widgets read the direction only when they are created.
    flushSync(() => root.render(null));
    flushSync(() => root.render(<Section />));
    await document.fonts.ready;
    await paint();
    await Promise.allSettled(
      document
        .getAnimations()
        .filter(isEnding)
        .map(one => one.finished),
    );
  },
};

declare global {
  interface Window {
    gallery: typeof gallery;
  }
}

window.gallery = gallery;

/** Removes the application's own screens. Returns the element for the gallery. */
function addPlace(): HTMLElement {
  const place = Object.assign(document.createElement('main'), { className: styles.gallery });
  document.body.replaceChildren(place);
  return place;
}

function isEnding(animation: Animation): boolean {
  return Number.isFinite(animation.effect?.getComputedTiming().endTime);
}

/** Waits for two frames: when the second one begins, the first has been painted. */
function paint(): Promise<void> {
  return new Promise(resolve => {
    requestAnimationFrame(() => requestAnimationFrame(() => resolve()));
  });
}
