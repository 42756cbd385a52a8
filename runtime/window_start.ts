import { randomUUID } from 'node:crypto';
import { escapeHtml } from './escape_html';
import type { Bounds } from './types';

/** What a window shows before its page is there. */
export type WindowLook = { title: string; backgroundColor?: string; bounds?: Partial<Bounds> };

export type WindowStart = {
  /** Tells this window from any other that the browser opens. */
  mark: string;
  flags: string[];
};

export function describeWindowStart({ title, backgroundColor, bounds }: WindowLook): WindowStart {
  const mark = randomUUID();
  const style = backgroundColor ? `background:${backgroundColor}` : '';
  const page = `<title>${escapeHtml(title)}</title><body id="${mark}" style="${escapeHtml(style)}">`;
  const flags = [`--app=data:text/html;charset=utf-8,${encodeURIComponent(page)}`];
  const { x, y, width, height } = bounds ?? {};
  if (width && height) flags.push(`--window-size=${width},${height}`);
  if (x !== undefined && y !== undefined) flags.push(`--window-position=${x},${y}`);
  return { mark, flags };
}
