// Draws the application's icons into assets/images/vessa: node scripts/draw_icons.mjs
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { root } from './prepare.mjs';

const SIZES = { vessa_icon: 512, vessa_icon_32: 32, vessa_icon_16: 16 };

/** A speech bubble with the first letter of the name. */
const ICON = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64">
  <defs>
    <linearGradient id="shade" x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stop-color="#3fe0a0"/>
      <stop offset="1" stop-color="#16a679"/>
    </linearGradient>
  </defs>
  <path fill="url(#shade)" d="M20 4h24a16 16 0 0 1 16 16v16a16 16 0 0 1-16 16H31L17.500 61.200A1.500 1.500 0 0 1 15 60v-8.800A16 16 0 0 1 4 36V20A16 16 0 0 1 20 4Z"/>
  <path fill="none" stroke="#07241b" stroke-width="6" stroke-linecap="round" stroke-linejoin="round" d="M22 18h20L22 38h20"/>
</svg>`;

const folder = path.join(root, 'assets/images/vessa');
mkdirSync(folder, { recursive: true });
for (const [name, size] of Object.entries(SIZES)) {
  await sharp(Buffer.from(ICON), { density: (72 * size) / 64 })
    .resize(size)
    .png()
    .toFile(path.join(folder, `${name}.png`));
}
