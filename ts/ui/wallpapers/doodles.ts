/** Small line drawings, each about two units wide and high. */
import { box, buildRays, type Mark, ring, sparkle } from './marks';

export const DOODLES: Mark[] = [
  // a block of a blockchain
  { lines: 'M0-1L.87-.5V.5L0 1L-.87.5V-.5ZM0 0V1M0 0L.87-.5M0 0L-.87-.5' },
  // a speech bubble
  {
    lines:
      'M-.65-.75H.65Q1-.75 1-.4V.15Q1 .5 .65 .5H-.15L-.6.95V.5H-.65Q-1 .5-1 .15V-.4Q-1-.75-.65-.75Z',
    dots: ring(-0.45, -0.12, 0.1) + ring(0, -0.12, 0.1) + ring(0.45, -0.12, 0.1),
  },
  // a paper plane
  { lines: 'M-1-.1L1-.85L.35.85L-.05.25ZM1-.85L-.05.25L-.2.8L.14.52' },
  // a padlock
  {
    lines: `${box(-0.7, -0.1, 1.4, 1.05, 0.16)}M-.42-.1V-.5A.42.42 0 0 1 .42-.5V-.1M0 .42V.66`,
    dots: ring(0, 0.36, 0.11),
  },
  // a shield
  { lines: 'M0-1L.8-.7V-.05Q.8.65 0 1Q-.8.65-.8-.05V-.7ZM-.35 0L-.08.28L.38-.28' },
  // a heart
  { lines: 'M0 .85C-.5.45-1 .1-1-.32C-1-.85-.28-.98 0-.42C.28-.98 1-.85 1-.32C1 .1 .5 .45 0 .85Z' },
  // a star
  { lines: buildStar() },
  // the moon
  { lines: `M.72.42A.85.85 0 1 1-.12-.82A.72.72 0 0 0 .72.42Z${sparkle(0.55, -0.45, 0.28)}` },
  // the sun
  { lines: ring(0, 0, 0.45) + buildRays(8, 0.68, 0.98) },
  // a palm tree
  {
    lines:
      'M-.15.9Q.12.2 0-.35Q-.45-.85-.9-.35M0-.35Q-.5-.45-.7.15M0-.35Q.45-.85.9-.35M0-.35Q.5-.45.7.15M-.65.9H.5',
  },
  // a talking drum
  {
    lines:
      'M-.75-.8Q0-1.05 .75-.8Q0-.55-.75-.8ZM-.75.8Q0 .55 .75.8Q0 1.05-.75.8ZM-.75-.8Q-.3 0-.75.8M.75-.8Q.3 0 .75.8M-.55-.7L0 .68L.55-.7M-.55.7L0-.68L.55.7',
  },
  // a cowrie
  {
    lines: `${ring(0, 0, 0.62, 0.95)}M-.02-.72Q-.22 0-.02.72M0-.44H.2M-.06-.22H.18M-.08 0H.17M-.06.22H.18M0 .44H.2`,
  },
  // music
  {
    lines: 'M-.34.65V-.6L.71-.85V.45M-.34-.3L.71-.55',
    dots: ring(-0.55, 0.65, 0.21) + ring(0.5, 0.45, 0.21),
  },
  // headphones
  {
    lines: `M-.78.15V0A.78.78 0 0 1 .78 0V.15${box(-0.95, 0.15, 0.36, 0.7, 0.14)}${box(0.59, 0.15, 0.36, 0.7, 0.14)}`,
  },
  // a camera
  {
    lines: `${box(-1, -0.5, 2, 1.3, 0.2)}M-.4-.5L-.25-.8H.25L.4-.5${ring(0, 0.15, 0.38)}`,
    dots: ring(0.7, -0.2, 0.09),
  },
  // a map pin
  { lines: `M0 1Q-.7.15-.7-.3A.7.7 0 0 1 .7-.3Q.7.15 0 1Z${ring(0, -0.3, 0.27)}` },
  // a gift
  {
    lines: `${box(-0.75, -0.1, 1.5, 1, 0.08)}${box(-0.9, -0.42, 1.8, 0.32, 0.08)}M0-.42V.9M0-.42C-.2-.95-.7-1-.6-.65C-.55-.45-.2-.42 0-.42C.2-.95 .7-1 .6-.65C.55-.45 .2-.42 0-.42`,
  },
  // a rocket
  {
    lines: `M0-1Q.5-.5 .38.35H-.38Q-.5-.5 0-1Z${ring(0, -0.25, 0.16)}M-.43-.05L-.8.5L-.38.35M.43-.05L.8.5L.38.35M-.18.48Q0 1.3 .18.48`,
  },
  // a planet
  { lines: ring(0, 0, 0.52) + ring(0, 0, 1, 0.28) },
  // a cloud
  { lines: 'M-.58.5A.4.4 0 0 1-.6-.3A.5.5 0 0 1 .3-.4A.46.46 0 0 1 .6.5Z' },
  // a cup
  {
    lines:
      'M-.75-.1H.45V.4Q.45.9 0 .9H-.3Q-.75.9-.75.4ZM.45.05H.6A.25.25 0 0 1 .6.55H.44M-.4-.35Q-.55-.52-.4-.68Q-.25-.84-.4-1M.1-.35Q-.05-.52 .1-.68Q.25-.84 .1-1',
  },
  // a smile
  {
    lines: `${ring(0, 0, 0.95)}M-.45.2Q0 .7 .45.2`,
    dots: ring(-0.33, -0.25, 0.1) + ring(0.33, -0.25, 0.1),
  },
  // lightning
  { lines: 'M.2-1L-.6.15H-.05L-.2 1L.6-.2H.05Z' },
  // a diamond
  {
    lines:
      'M-.55-.7H.55L1-.2L0 .9L-1-.2ZM-1-.2H1M-.55-.7L-.35-.2L0 .9L.35-.2L.55-.7M-.35-.2L0-.7L.35-.2',
  },
  // a crown
  { lines: 'M-.8.45L-1-.5L-.45-.05L0-.75L.45-.05L1-.5L.8.45ZM-.8.75H.8' },
  // a balloon
  {
    lines:
      'M0 .35C-.4.25-.62-.1-.62-.4A.62.6 0 0 1 .62-.4C.62-.1 .4.25 0 .35ZL-.1.48H.1ZM0 .48Q-.2.62 0 .75Q.18.87 0 1',
  },
  // the sign of the naira
  { lines: `${ring(0, 0, 0.95)}M-.32.48V-.48L.32.48V-.48M-.55-.12H.55M-.55.12H.55` },
  // a phone
  { lines: `${box(-0.55, -1, 1.1, 2, 0.18)}M-.12-.8H.12M-.2.8H.2` },
  // a sprout
  {
    lines:
      'M-.5.35H.5L.38.95H-.38ZM0 .35V-.3M0-.05C-.1-.55-.5-.7-.85-.65C-.8-.25-.45 0 0-.05ZM0-.3C.05-.75 .4-.95 .75-.9C.75-.5 .45-.25 0-.3Z',
  },
  // water
  { lines: 'M-1-.22Q-.75-.6-.5-.22T0-.22T.5-.22T1-.22M-1 .3Q-.75-.08-.5.3T0 .3T.5.3T1 .3' },
];

function buildStar(): string {
  const points = Array.from({ length: 10 }, (_, index) => {
    const radius = index % 2 === 0 ? 1 : 0.45;
    const angle = (index * Math.PI) / 5;
    return `${radius * Math.sin(angle)} ${-radius * Math.cos(angle)}`;
  });
  return `M${points.join('L')}Z`;
}
