import { AnimatePresence, motion, useIsPresent } from 'motion/react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { onboardingStore, updateQuitModal } from '../../store/onboarding/store';
import { Flow } from './flow';
import styles from './onboarding.module.css';
import { continueSignUp } from './returning';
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

/** Guides the user from the first start to an account. */
export function ZeltoOnboarding() {
  const [flow] = useState(() => {
    const newFlow = new Flow();
    continueSignUp(newFlow);
    return newFlow;
  });
  const state = flow.useValue();
  const { stage, direction, win, isRestoring, isDone, isBusy } = state;
  useEffect(() => {
    // The user can go back again, so close the dialog that says the opposite.
    if (!isBusy) onboardingStore.dispatch(updateQuitModal(null));
  }, [isBusy]);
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

/** The frame of the onboarding. Always left to right, because its texts are English in every language. */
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

/** Shows one stage. Only the current stage accepts input. It focuses its first field, or else its title. */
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
