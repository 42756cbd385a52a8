/** Measures in each painted frame how far the messages in view have moved. */
interface Watch {
  /** The distance of each move, in pixels. Frames without a move are left out. */
  moves: number[];
  /**
   * The moves while the list was scrolled to the upper end of the loaded messages. They are not in `moves`.
   */
  movesToEdge: number[];
  /** The number of frames that have no message in common with the frame before. */
  tornFrames: number;
  frames: number;
}

/** The picture on the screen can be up to this many frames older than the layout. */
const FRAMES_BEHIND = 3;

let current: { watch: Watch; stop: () => void } | undefined;

export function startWatch(): void {
  const container = document.getElementById('messages-container')!;
  const watch: Watch = { moves: [], movesToEdge: [], tornFrames: 0, frames: 0 };
  let before = findPlaces(container);
  let lastScrollTops = [container.scrollTop];
  // Measure with a ResizeObserver, because it runs after the layout, right before the paint.
  const probe = document.body.appendChild(document.createElement('div'));
  probe.style.cssText = 'position: fixed; height: 1px; width: 1px';
  const observer = new ResizeObserver(() => {
    const now = findPlaces(container);
    const moves = [...before].flatMap(([id, place]) => {
      const newPlace = now.get(id);
      // If the upper end of a message is out of view, compare the position of its lower end.
      return newPlace ? newPlace[place.visibleEnd] - place[place.visibleEnd] : [];
    });
    watch.frames += 1;
    if (moves.length === 0) watch.tornFrames += 1;
    const farthest = moves.reduce(
      (one, other) => (Math.abs(other) > Math.abs(one) ? other : one),
      0,
    );
    // Right after messages were added above, the screen may still show the list without them. Scrolling to
    // the top of that older list counts as reaching the end, too.
    const isAtEdge =
      container.scrollTop === 0 || lastScrollTops.some(top => Math.abs(top - farthest) <= 1);
    lastScrollTops = [container.scrollTop, ...lastScrollTops.slice(0, FRAMES_BEHIND - 1)];
    const list = isAtEdge ? watch.movesToEdge : watch.moves;
    if (Math.abs(farthest) > 0.5) list.push(Math.round(farthest));
    before = now;
  });
  observer.observe(probe);
  let frame = requestAnimationFrame(function tick() {
    probe.style.width = probe.style.width === '1px' ? '2px' : '1px';
    frame = requestAnimationFrame(tick);
  });
  current = {
    watch,
    stop() {
      cancelAnimationFrame(frame);
      observer.disconnect();
      probe.remove();
    },
  };
}

export function endWatch(): Watch {
  current!.stop();
  return current!.watch;
}

interface Place {
  top: number;
  bottom: number;
  visibleEnd: 'top' | 'bottom';
}

function findPlaces(container: HTMLElement): Map<string, Place> {
  const view = container.getBoundingClientRect();
  const places = new Map<string, Place>();
  for (const message of container.querySelectorAll('[id^="msg-"]')) {
    const { top, bottom } = message.getBoundingClientRect();
    const visibleEnd = top < view.top ? 'bottom' : 'top';
    if (bottom > view.top && top < view.bottom) places.set(message.id, { top, bottom, visibleEnd });
  }
  return places;
}
