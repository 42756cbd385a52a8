/**
 * Opens the gallery of widgets in a real window, for tests, measurements and pictures.
 *
 *     const gallery = await openGallery();
 *     await gallery.takePicture({ section: 'icons', theme: 'ocean-dark', zoom: 1.5 }, 'icons.png');
 *     await gallery.close();
 */
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { startApplication } from '../../../tests/application';
import { buildExtendedApplication } from '../../../tests/extended_application';
import { getAppRootPath } from '../../node/settings/app_root_path';
import type { Scene } from './gallery';

export interface Gallery {
  page: Page;
  /** The names of all sections. */
  sections: string[];
  show(scene: Scene): Promise<void>;
  /** Captures the whole page, including the part below the window. */
  takePicture(scene: Scene, file: string): Promise<void>;
  close(): Promise<void>;
}

export async function openGallery(): Promise<Gallery> {
  const module = path.join(getAppRootPath(), 'ts/ui/testing/gallery.tsx');
  const root = await buildExtendedApplication(module);
  const application = await startApplication({ root });
  const page = await application.findPage('background');
  await page.waitForFunction(() => window.gallery);
  const show = (scene: Scene) => page.evaluate(scene => window.gallery.show(scene), scene);
  return {
    page,
    sections: await page.evaluate(() => window.gallery.sections),
    show,
    async takePicture(scene, file) {
      await show(scene);
      await writeFile(file, await captureAll(page));
    },
    close: () => application.stop(),
  };
}

/** Takes a picture of the whole page. The library's own function cuts off a part of zoomed pages. */
async function captureAll(page: Page): Promise<Buffer> {
  const session = await page.context().newCDPSession(page);
  const { contentSize, layoutViewport } = await session.send('Page.getLayoutMetrics');
  const { data } = await session.send('Page.captureScreenshot', {
    // Capturing beyond the window resizes the page for a moment, which closes menus. So do it only if the
    // page is higher than the window.
    captureBeyondViewport: contentSize.height > layoutViewport.clientHeight,
    clip: { ...contentSize, scale: 1 },
  });
  await session.detach();
  return Buffer.from(data, 'base64');
}
