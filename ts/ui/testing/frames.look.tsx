/*
 * Shows `VessaWrapperModal` in two settings that ordinary dialogs don't cover. The first is
 * embedded through `EmbeddedModalContext`, inside a box of limited height. The second is a narrow
 * dialog whose presence depends on `isOpen`, with `Lines` supplying enough text to scroll.
 */
import { type ReactNode, useState } from 'react';
import { VessaButton } from '../buttons/VessaButton';
import { VessaButtonShiny } from '../buttons/VessaButtonShiny';
import { EmbeddedModalContext } from '../dialog/frame_contexts';
import { ModalBasicHeader } from '../dialog/ModalBasicHeader';
import { VessaWrapperModal, WrapperModalWidth } from '../dialog/VessaWrapperModal';
import { TextWithChildren } from '../text/Text';
import { VessaFocusTrap } from '../VessaFocusTrap';
import { Samples } from './samples';

/** The frame of a dialog as a part of the page, and one that is anchored to the top and scrolls. */
export default function Frames() {
  // Also controls the focus trap, in reverse: the trap is active only while the second dialog is
  // closed, so the two don't compete for the focus. It contains nothing focusable, to show that
  // this case is tolerated.
  const [isOpen, setIsOpen] = useState(true);
  const close = () => setIsOpen(false);
  return (
    <>
      <Samples title="Embedded">
        <div style={{ width: '100%', height: 260 }}>
          <EmbeddedModalContext value={true}>
            <VessaWrapperModal headerChildren={<ModalBasicHeader title="Settings" bigHeader />}>
              <Lines count={20} />
            </VessaWrapperModal>
          </EmbeddedModalContext>
        </div>
        <VessaButton text="Open" onClick={() => setIsOpen(true)} />
        <VessaFocusTrap focusTrapId="nothing to focus" active={!isOpen}>
          Nothing here takes the focus.
        </VessaFocusTrap>
      </Samples>
      {isOpen && (
        <VessaWrapperModal
          onClose={close}
          headerChildren={<ModalBasicHeader title="A title" floatingHeader />}
          $contentMaxWidth={WrapperModalWidth.narrow}
          $contentMinWidth={WrapperModalWidth.narrow}
          $flexGap="var(--margins-sm)"
          topAnchor="5vh"
          shouldOverflow
          showFloatingCloseButton
        >
          <Lines count={60} />
          <VessaButtonShiny shinyContainerStyle={{ width: '100%' }}>Do it</VessaButtonShiny>
        </VessaWrapperModal>
      )}
    </>
  );
}

function Lines({ count }: { count: number }): ReactNode {
  return Array.from({ length: count }, (_, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: they never change
    <TextWithChildren key={index}>Line {index + 1}</TextWithChildren>
  ));
}
