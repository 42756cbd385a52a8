import { randomUUID } from 'node:crypto';
import type { Bounds } from '../types';
import type { Session } from './connection';

/** What a window shows until its page has loaded. */
export type WindowLook = {
  title: string;
  backgroundColor?: string;
  /** The URL of an image, which may be a "data:" URL. */
  icon?: string;
  bounds?: Partial<Bounds>;
};

export type WindowStart = {
  /** A unique text in the window's address, by which we recognise the window. */
  mark: string;
  flags: string[];
  /** Sets the title, colour and icon of the first page. */
  prepare(session: Session): void;
};

/**
 * Describes how to open a window with an empty page. The page's address contains the window's title, because
 * the browser shows the address as the title until the page has loaded.
 */
export function describeWindowStart(look: WindowLook): WindowStart {
  const mark = randomUUID();
  // Encode special characters, because the browser refuses addresses that contain them.
  const address = look.title.replace(/[^\w .-]+/g, encodeURIComponent);
  const flags = [`--app=data:${address},#${mark}`];
  const { x, y, width, height } = look.bounds ?? {};
  if (width && height) flags.push(`--window-size=${width},${height}`);
  if (x !== undefined && y !== undefined) flags.push(`--window-position=${x},${y}`);
  return { mark, flags, prepare: session => prepareFirstPage(session, look) };
}

function prepareFirstPage(session: Session, { title, backgroundColor, icon }: WindowLook): void {
  const source = `if (location.protocol === 'data:') {
    const show = () => {
      document.title = ${JSON.stringify(title)};
      document.documentElement.style.background = ${JSON.stringify(backgroundColor ?? '')};
      const icon = document.createElement('link');
      icon.rel = 'icon';
      icon.href = ${JSON.stringify(icon ?? 'data:,')};
      document.head.append(icon);
    };
    if (document.readyState === 'loading') addEventListener('DOMContentLoaded', show);
    else show();
  }`;
  // Send this command first, because the browser runs the script only after it.
  session.sendIfOpen('Page.enable');
  session.sendIfOpen('Page.addScriptToEvaluateOnNewDocument', { source });
  // Also run the script in the current page, since the browser sometimes reports a window only after it has
  // loaded that page.
  session.sendIfOpen('Runtime.evaluate', { expression: source });
}
