/** The layout of most stages: "Back" and the progress at the top, the content, and the buttons below. */
import { motion } from 'motion/react';
import { type ReactNode, useEffect, useRef } from 'react';
import { JOIN } from '../stages';
import { Icon, type IconName } from './Icon';
import styles from './kit.module.css';

export function Column({ children, className }: { children: ReactNode; className?: string }) {
  return <div className={`${styles.column} ${className ?? ''}`}>{children}</div>;
}

interface PageProps {
  /** The position of this page in the sign-up, counted from 0. Left out for other pages. */
  step?: number;
  onBack: () => void;
  /** Below the content, always visible. */
  controls: ReactNode;
  children: ReactNode;
}

export function Page({ step, onBack, controls, children }: PageProps) {
  return (
    <div className={styles.page}>
      <div className={styles.topBar}>
        <button type="button" className={styles.back} onClick={onBack}>
          <Icon name="back" size={22} />
          Back
        </button>
        {step !== undefined && <StepBar step={step} />}
      </div>
      <div className={styles.scroller}>
        <Column className={styles.content}>{children}</Column>
      </div>
      <Column className={styles.controls}>{controls}</Column>
    </div>
  );
}

function StepBar({ step }: { step: number }) {
  return (
    <div className={styles.stepBar} role="img" aria-label={`Step ${step + 1} of ${JOIN.length}`}>
      {JOIN.map((stage, index) => (
        <span key={stage} data-done={index <= step} />
      ))}
    </div>
  );
}

/**
 * The icon, title and subtitle of a stage. If the stage has no field, the title gets the focus, so that
 * screen readers and the Tab key continue there.
 */
export function Header({
  icon,
  title,
  subtitle,
}: {
  icon: IconName;
  title: string;
  subtitle: string;
}) {
  const heading = useRef<HTMLHeadingElement>(null);
  const shownTitle = useRef(title);
  useEffect(() => {
    // The quiz shows its next question in the same header, so move the focus to the new title.
    if (shownTitle.current !== title) heading.current?.focus({ preventScroll: true });
    shownTitle.current = title;
  }, [title]);
  return (
    <header className={styles.header}>
      <motion.div
        className={styles.badge}
        initial={{ scale: 0.85 }}
        animate={{ scale: 1 }}
        transition={{ type: 'spring', damping: 12, stiffness: 200 }}
      >
        <Icon name={icon} size={36} />
      </motion.div>
      <h1 ref={heading} tabIndex={-1} className={styles.title}>
        {title}
      </h1>
      <p className={styles.subtitle}>{subtitle}</p>
    </header>
  );
}
