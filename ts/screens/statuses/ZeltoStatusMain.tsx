import { useEffect } from 'react';
import { useAppDispatch } from '../../store/hooks';
import { sectionActions } from '../../store/section/slice';
import { PhotoComposer } from './composers/PhotoComposer';
import { TextComposer } from './composers/TextComposer';
import { EmptyStage } from './EmptyStage';
import styles from './stage.module.css';
import { setUi, useStatusUi } from './status_ui';
import { Viewer } from './viewer/Viewer';

/** The panel beside the list, in which statuses are played and written. */
export function ZeltoStatusMain() {
  const { open, compose } = useStatusUi();
  const dispatch = useAppDispatch();
  const isEmpty = !open && !compose;
  useEffect(() => {
    // When a status or a composer is closed in a small window, return to the list.
    if (isEmpty) dispatch(sectionActions.setIsMainInFront(false));
  }, [isEmpty, dispatch]);
  // Close the open status when the user switches to another section of the window.
  useEffect(() => () => setUi({ open: null }), []);
  return (
    <div className={styles.main} dir="ltr">
      <Content />
    </div>
  );
}

/** An open status covers the composer, which comes back with its draft when the status is closed. */
function Content() {
  const { open, compose, photo } = useStatusUi();
  if (open) return <Viewer key={open} author={open} />;
  if (compose === 'text') return <TextComposer />;
  if (compose === 'photo' && photo) return <PhotoComposer photo={photo} />;
  return <EmptyStage />;
}
