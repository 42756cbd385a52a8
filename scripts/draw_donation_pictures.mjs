// Draws the pictures of the donation dialogs into assets/images/cta: node scripts/draw_donation_pictures.mjs
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { root } from './prepare.mjs';

/** The pictures are transparent, because the background has the user's accent colour. */
const LIGHT = '#ffffff';
const SHADE = '#001a3d';

const HEART = 'M0 14C-30-8-18-34 0-18 18-34 30-8 0 14Z';
const BUBBLE =
  'M-38-30h76a14 14 0 0 1 14 14v30a14 14 0 0 1-14 14H-10l-20 18V28h-8a14 14 0 0 1-14-14v-30a14 14 0 0 1 14-14Z';

const at = (x, y, scale, content) =>
  `<g transform="translate(${x} ${y}) scale(${scale})">${content}</g>`;
const bubble = (opacity, heart = '') =>
  `<path d="${BUBBLE}" fill="${LIGHT}" fill-opacity="${opacity}"/>${heart && `<path d="${HEART}" transform="translate(0 4)" fill="${heart}"/>`}`;
const hill = (y, opacity) =>
  `<path d="M0 ${y}Q210 ${y - 70} 420 ${y}T840 ${y - 20}V420H0Z" fill="${SHADE}" fill-opacity="${opacity}"/>`;

const PICTURES = {
  // A speech bubble with a heart, among smaller ones.
  donate: [
    hill(330, 0.18),
    hill(370, 0.24),
    at(150, 130, 0.9, bubble(0.35)),
    at(700, 110, 1.1, bubble(0.3)),
    at(640, 270, 0.7, bubble(0.45)),
    at(220, 280, 0.6, bubble(0.5)),
    at(420, 180, 2.1, bubble(1, '#ff4d6d')),
  ],
  // A rising sun above a row of speech bubbles.
  'donate-appeal': [
    ...[230, 170, 115].map(
      (radius, index) =>
        `<circle cx="420" cy="270" r="${radius}" fill="#ffd166" fill-opacity="${0.18 + 0.22 * index}"/>`,
    ),
    hill(300, 0.3),
    hill(350, 0.4),
    ...[90, 200, 310, 420, 530, 640, 750].map((x, index) =>
      at(x, 300 - 34 * (3 - Math.abs(3 - index)), 0.55, bubble(0.95, '#ff4d6d')),
    ),
  ],
};

const folder = path.join(root, 'assets/images/cta');
mkdirSync(folder, { recursive: true });
for (const [name, shapes] of Object.entries(PICTURES)) {
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="840" height="420">${shapes.join('')}</svg>`;
  await sharp(Buffer.from(drawing))
    .webp({ quality: 85 })
    .toFile(path.join(folder, `${name}.webp`));
}
