/** Animations over a whole area: rising hearts and confetti. */
import type { ScreenEffect } from '../lexicon/vibe';
import { getEmotionLayer, reduceMotion } from './emotion_layer';

const CONFETTI = ['#0A7CFF', '#FFC83D', '#FF5A7A', '#58CC02', '#A56EFF', '#2DD4BF', '#FF9F1C'];
const HEARTS = ['❤️', '💖', '💕', '😍'];
/**
 * The effect fades out during this last part of its running time.
 */
const FADE_SECONDS = 0.6;
const PATIENCE_MS = 500;
/** The acceleration, in heights of the area per square second. */
const GRAVITY = 1.9;

/** Positions are fractions of the area, angles are in degrees, times in seconds. */
interface Piece {
  x: number;
  vx: number;
  /**
   * Positive values go upwards. For hearts, it also sets the size.
   */
  vy: number;
  spin: number;
  rot0: number;
  /**
   * Width and height are in pixels, unlike the positions.
   */
  w: number;
  h: number;
  color: string;
  /**
   * The phase of the swaying, in radians, so that the pieces do not swing in step.
   */
  sway: number;
  delay: number;
}

interface Scene {
  context: CanvasRenderingContext2D;
  /**
   * In CSS pixels, because the context is scaled to the screen's pixel ratio.
   */
  width: number;
  height: number;
  /** The opacity, which falls from 1 to 0 at the end. */
  fade: number;
}

const EFFECTS = {
  hearts: { seconds: 2.8, count: 26, maxDelay: 1.1, draw: drawHeart },
  confetti: { seconds: 2.6, count: 110, maxDelay: 0.25, draw: drawConfetti },
};

/**
 * Creates all pieces at once and then computes each position from the piece's age alone, so
 * skipped frames do not slow the motion.
 */
export function playScreenEffect(effect: ScreenEffect, area?: Element | null): void {
  if (reduceMotion()) return;
  const { seconds, count, maxDelay, draw } = EFFECTS[effect];
  const { left, top, width, height } =
    area?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth, innerHeight);
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d');
  if (!context) return;
  // Setting the size resets the context, so `scale` has to come afterwards. At a pixel ratio of 2,
  // an area 800 pixels wide gets a canvas of 1600.
  canvas.width = Math.round(width * devicePixelRatio);
  canvas.height = Math.round(height * devicePixelRatio);
  canvas.style.cssText = `position:absolute;left:${left}px;top:${top}px;width:${width}px;height:${height}px`;
  context.scale(devicePixelRatio, devicePixelRatio);
  getEmotionLayer().append(canvas);
  // Remove the canvas by a timer, because a hidden window renders no frames.
  setTimeout(() => canvas.remove(), seconds * 1000 + PATIENCE_MS);

  const pieces = Array.from({ length: count }, () => throwPiece(maxDelay));
  let start: number | undefined;
  requestAnimationFrame(function drawFrame(now) {
    start ??= now;
    const time = (now - start) / 1000;
    if (time > seconds) canvas.remove();
    // Also ends the loop if the timer has already removed the canvas.
    if (!canvas.isConnected) return;
    context.clearRect(0, 0, width, height);
    // Stays at 1 until the last 0.6 seconds. With 0.3 seconds left, it is 0.5.
    const fade = Math.min((seconds - time) / FADE_SECONDS, 1);
    for (const [index, piece] of pieces.entries()) {
      const age = time - piece.delay;
      if (age > 0) draw({ context, width, height, fade }, piece, age, index);
    }
    requestAnimationFrame(drawFrame);
  });
}

function throwPiece(maxDelay: number): Piece {
  return {
    x: Math.random(),
    vx: between(-0.275, 0.275),
    vy: between(1.15, 1.8),
    spin: between(-450, 450),
    rot0: between(0, 360),
    w: between(7, 13),
    h: between(11, 19),
    color: CONFETTI[Math.floor(between(0, CONFETTI.length))],
    sway: between(0, 2 * Math.PI),
    delay: between(0, maxDelay),
  };
}

function between(low: number, high: number): number {
  return low + (high - low) * Math.random();
}

function drawHeart(
  { context, width, height, fade }: Scene,
  { x, vy, sway }: Piece,
  age: number,
  index: number,
): void {
  context.globalAlpha = Math.min(age / 0.25, 1) * fade;
  // Faster hearts are larger, from 39 to 46 pixels.
  context.font = `${Math.round(30 * (0.9 + 0.35 * vy))}px NotoColorEmoji, sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  // Starts 40 pixels below the area and rises at a steady speed. If `vy` is 1.5, that is 0.825 of
  // the height per second.
  context.fillText(
    HEARTS[index % HEARTS.length],
    x * width + 26 * Math.sin(2.4 * age + sway),
    height + 40 - age * height * 0.55 * vy,
  );
}

function drawConfetti(
  { context, width, height, fade }: Scene,
  { x, vx, vy, spin, rot0, w, h, color, sway }: Piece,
  age: number,
): void {
  // The piece is thrown up from the lower edge and falls back. At a speed of 1.8 it peaks at about
  // 0.85 of the height and returns after 1.9 seconds.
  const top = height - (vy * age - 0.5 * GRAVITY * age ** 2) * height;
  // The piece is completely out of sight by then, since its corners are less than 12 pixels from
  // its centre.
  if (top > height + 30) return;
  // Pieces start between 0.15 and 0.85 of the width, then drift and sway.
  const left = width * (0.15 + 0.7 * x + vx * age) + 10 * Math.sin(5 * age + sway);
  // Changing the height makes the piece seem to tumble.
  const tall = h * Math.max(0.2, Math.abs(Math.cos(9 * age + sway)));
  // Without saving and restoring, each piece would inherit the shift and rotation of the one
  // before.
  context.save();
  context.globalAlpha = fade;
  context.fillStyle = color;
  context.translate(left, top);
  context.rotate(((rot0 + spin * age) * Math.PI) / 180);
  // Centred on the origin, so that the piece turns around its own middle.
  context.fillRect(-w / 2, -tall / 2, w, tall);
  context.restore();
}
