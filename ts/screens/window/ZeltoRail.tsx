/*
 * Draws the navigation rail: a button to swap the halves, one slot for each section in the order
 * of SECTIONS, and the given foot below a gap. The open tab comes from the store and decides which
 * slot is active; if it matches no section, none is marked. Slots open their tab through a shared
 * hook, and also take over the focus when it was lost in the change.
 */
import { motion } from 'motion/react';
import { type ReactNode, useEffect, useRef } from 'react';
import { useAppDispatch } from '../../store/hooks';
import { useIsMainInFront, useZeltoTab } from '../../store/section/selectors';
import { sectionActions } from '../../store/section/slice';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { useOpenZeltoTab } from '../actions/open_tab';
import styles from './rail.module.css';
import { SECTIONS, type Section } from './sections';

export function ZeltoRail({ foot }: { foot?: ReactNode }) {
  const tab = useZeltoTab();
  return (
    <nav className={styles.rail}>
      <OtherHalf />
      {SECTIONS.map(section => (
        <Slot key={section.tab} section={section} isActive={section.tab === tab} />
      ))}
      <div className={styles.gap} />
      {foot}
    </nav>
  );
}

/** The button that switches between list and content when the window is too narrow for both. */
function OtherHalf() {
  const dispatch = useAppDispatch();
  const isMainInFront = useIsMainInFront();
  return (
    <button
      type="button"
      className={styles.otherHalf}
      aria-label={isMainInFront ? 'Back' : 'Forward'}
      onClick={() => dispatch(sectionActions.setIsMainInFront(!isMainInFront))}
    >
      <ZeltoIcon icon={isMainInFront ? 'arrowBack' : 'keyboardArrowRight'} />
    </button>
  );
}

function Slot({ section, isActive }: { section: Section; isActive: boolean }) {
  const { tab, label, icon, activeIcon, Mark } = section;
  const openTab = useOpenZeltoTab();
  const button = useRef<HTMLButtonElement>(null);
  // Starts with the current value, so the slot that is active at the start doesn't count as just
  // opened and leaves the focus alone.
  const wasActive = useRef(isActive);
  useEffect(() => {
    // A button of another section may have opened this one. That button is gone, so the focus moves here.
    const isOpened = isActive && !wasActive.current;
    // Also stored when the slot becomes inactive, otherwise opening it a second time would go
    // unnoticed. The focus moves only if it has fallen back to the body, so it isn't taken from a
    // control in use.
    wasActive.current = isActive;
    if (isOpened && document.activeElement === document.body) button.current?.focus();
  }, [isActive]);
  // Only the active slot contains the pill. The shared layoutId lets it glide from the old slot to
  // the new one.
  return (
    <button
      ref={button}
      type="button"
      className={styles.slot}
      aria-current={isActive ? 'page' : undefined}
      aria-label={label}
      onClick={() => openTab(tab)}
    >
      <span className={styles.icon}>
        {isActive && (
          <motion.span
            className={styles.pill}
            layoutId="zl-rail-pill"
            initial={{ opacity: 0, scaleX: 0.4 }}
            animate={{ opacity: 1, scaleX: 1 }}
            transition={{ type: 'spring', damping: 22, stiffness: 300 }}
          />
        )}
        <ZeltoIcon icon={isActive ? activeIcon : icon} />
        {Mark && <Mark />}
      </span>
      {label}
    </button>
  );
}
