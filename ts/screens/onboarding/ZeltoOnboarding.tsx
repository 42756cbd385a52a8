import { AnimatePresence, motion, useIsPresent } from 'motion/react';
import { type ReactNode, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { Flow } from './flow';
import styles from './onboarding.module.css';
import { StageScreen } from './StageScreen';
import { RestoringOverlay, SuccessOverlay } from './stages/overlays';

const SLIDE = {
  enter: (direction: number) => ({ x: `${25 * direction}%`, opacity: 0 }),
  center: { x: 0, opacity: 1 },
  leave: (direction: number) => ({ x: `${-25 * direction}%`, opacity: 0 }),
};
const TIMING = {
  x: { duration: 0.38, ease: [0.4, 0, 0.2, 1] },
  opacity: { duration: 0.3 },
} as const;

/** From the first start to an account. */
export function ZeltoOnboarding() {
  const [flow] = useState(() => new Flow());
  const state = useSyncExternalStore(flow.subscribe, () => flow.state);
  const { stage, direction, win, isRestoring, isDone } = state;
  return (
    <Root>
      <AnimatePresence custom={direction} initial={false}>
        <Layer key={stage} direction={direction} isCovered={Boolean(win) || isRestoring || isDone}>
          <StageScreen flow={flow} state={state} />
        </Layer>
      </AnimatePresence>
      <AnimatePresence>{isRestoring && <RestoringOverlay />}</AnimatePresence>
      <AnimatePresence>
        {win && <SuccessOverlay key={win.title} win={win} onFinish={() => flow.finishWin()} />}
      </AnimatePresence>
    </Root>
  );
}

/** All of it is English, and so runs from left to right. */
export function Root({ children }: { children: ReactNode }) {
  return (
    <main className={styles.root} dir="ltr" lang="en">
      {children}
    </main>
  );
}

interface LayerProps {
  direction: number;
  isCovered: boolean;
  children: ReactNode;
}

/** Takes keys and clicks only while it is the one on screen, and begins at its first field. */
function Layer({ direction, isCovered, children }: LayerProps) {
  const layer = useRef<HTMLDivElement>(null);
  const isActive = useIsPresent() && !isCovered;
  useEffect(() => {
    const find = (selector: string) => layer.current?.querySelector<HTMLElement>(selector);
    const first = find('[data-autofocus="true"]') ?? find('h1');
    if (isActive) first?.focus({ preventScroll: true });
  }, [isActive]);
  return (
    <motion.div
      ref={layer}
      className={styles.layer}
      inert={!isActive}
      custom={direction}
      variants={SLIDE}
      initial="enter"
      animate="center"
      exit="leave"
      transition={TIMING}
    >
      {children}
    </motion.div>
  );
}
