import type { Session } from '../browser/connection';

/** Reports the URL if a page tries to open another site, in its own or in a new window. */
export function watchLinks(
  session: Session,
  { origin, frameId }: { origin: string; frameId: string },
  report: (url: string) => void,
): void {
  const reportForeign = (url: string) => {
    if (URL.canParse(url) && new URL(url).origin !== origin) report(url);
  };
  session.on('Page.windowOpen', ({ url }) => reportForeign(url));
  session.on('Page.frameRequestedNavigation', event => {
    if (event.frameId === frameId) reportForeign(event.url);
  });
}
