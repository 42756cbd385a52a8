/**
 * Takes pictures of all or some sections of the gallery, and prints the paths of the files:
 *
 *     npm run look -- icons kit --theme classic-dark,ocean-light --direction ltr,rtl --zoom 1,1.5
 */
import { mkdir } from 'node:fs/promises';
import path from 'node:path';
import { parseArgs } from 'node:util';
import startDisplay from '../../../tests/display';
import { type ThemeId, themesArray } from '../themes/theme_ids';
import { openGallery } from './open_gallery';

const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: {
    theme: { type: 'string', default: themesArray.join() },
    direction: { type: 'string', default: 'ltr' },
    zoom: { type: 'string', default: '1' },
    folder: { type: 'string', default: 'dist/look' },
  },
});

/**
 * The display must run before the gallery opens its window, and is stopped only after the gallery
 * has closed.
 */
const stopDisplay = await startDisplay();
const gallery = await openGallery();
await mkdir(values.folder, { recursive: true });
/**
 * The section names come from the running page, so they can't be checked before the gallery is
 * open.
 */
const unknown = positionals.filter(name => !gallery.sections.includes(name));
if (unknown.length > 0) {
  console.error(`Unknown: ${unknown.join(', ')}. The sections are ${gallery.sections.join(', ')}.`);
  // Sets the exit code without exiting, so the known sections are still pictured and the cleanup
  // at the end runs.
  process.exitCode = 1;
}
/**
 * Filters the gallery's list and not the arguments, so pictures follow the gallery's order and a
 * name given twice is taken once.
 */
const wanted = gallery.sections.filter(
  name => positionals.length === 0 || positionals.includes(name),
);
for (const section of wanted) {
  for (const theme of values.theme.split(',') as ThemeId[]) {
    for (const direction of values.direction.split(',') as ('ltr' | 'rtl')[]) {
      for (const zoom of values.zoom.split(',').map(Number)) {
        const file = path.join(values.folder, `${section}-${theme}-${direction}-${zoom}.png`);
        // Waits for each picture, because all scenes share one page.
        await gallery.takePicture({ section, theme, direction, zoom }, file);
        console.log(file);
      }
    }
  }
}
await gallery.close();
stopDisplay();
