/*
 * Drives a stack of dialogs with one number: `openCount` says how many entries of `SLOTS` are
 * rendered, and the last of these is published as `topModal` through the context. A `Dialog`
 * changes the stack only by calling back to `Dialogs`, but keeps its typed name and the state of
 * its QR code itself. The ringing flag is in the same context and lies outside the dialogs, so it
 * outlasts them.
 */
import { useState } from 'react';
import { type ModalSlotId, VessaButtonColor, VessaButtonType } from '../../shared/dialogs';
import { tell, VessaToastType } from '../../shared/events';
import { ToastUtils } from '../../shared/notices';
import { DURATION } from '../../util/constants';
import { VessaButton } from '../buttons/VessaButton';
import { DialogStateContext } from '../dialog/dialog_state';
import { ModalBasicHeader } from '../dialog/ModalBasicHeader';
import {
  ModalActionsContainer,
  ModalBackButton,
  ModalDescription,
  ModalFlexContainer,
  ModalWarning,
} from '../dialog/parts';
import { VessaWrapperModal } from '../dialog/VessaWrapperModal';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { ModalSimpleVessaInput } from '../inputs/SimpleVessaInput';
import { showContextMenu } from '../menus/context_menus';
import { Menu, VessaContextMenuContainer } from '../menus/Menu';
import { MenuItem, SubMenuItem } from '../menus/MenuItem';
import { VessaTooltip } from '../popover/VessaTooltip';
import { VessaQRCode } from '../qr_code/VessaQRCode';
import { VessaToastContainer } from '../toasts/VessaToastContainer';
import { Samples } from './samples';

/**
 * The order is the stacking order, from the lowest dialog to the highest. `onClose` also relies on
 * it, because it uses the position of a slot as the new count.
 */
const SLOTS: ModalSlotId[] = ['userProfileModal', 'nickNameModal', 'confirmModal'];

/** Up to three dialogs above each other, and a ringing call over them. */
export default function Dialogs() {
  // Starts at 1, so a dialog is visible without a click. Closing a slot sets the count to its
  // index, which removes it and whatever is above it: with three open, closing `nickNameModal`
  // sets 1 and leaves `userProfileModal`.
  const [openCount, setOpenCount] = useState(1);
  // Set by "Ring" inside a dialog and cleared by "Accept" on the page, which is rendered just
  // while the call rings.
  const [isCallRinging, setIsCallRinging] = useState(false);
  // "Next" in the third dialog raises the count to 4, but `slice` still returns three slots.
  // Closing `confirmModal` then sets 2 and not 3, so the surplus has no lasting effect. A count of
  // 0 makes `topModal` undefined.
  const openSlots = SLOTS.slice(0, openCount);
  return (
    <DialogStateContext value={{ topModal: openSlots.at(-1), isCallRinging }}>
      <Samples title="Dialogs">
        <VessaButton text="Open a dialog" onClick={() => setOpenCount(1)} />
        <VessaButton text="Seven notices" onClick={tellSeven} />
        {isCallRinging && <VessaButton text="Accept" onClick={() => setIsCallRinging(false)} />}
      </Samples>
      {openSlots.map(slot => (
        <Dialog
          key={slot}
          slot={slot}
          onClose={() => setOpenCount(SLOTS.indexOf(slot))}
          onOpenNext={() => setOpenCount(openCount + 1)}
          onRing={() => setIsCallRinging(true)}
        />
      ))}
      <VessaToastContainer />
    </DialogStateContext>
  );
}

/** Shows seven toasts, which stay until they are clicked. */
function tellSeven() {
  // The ids differ within one round but repeat on the next click. The `<b>` in the text shows how
  // markup in a notice is displayed.
  for (const number of [1, 2, 3, 4, 5, 6, 7]) {
    tell('notice', {
      id: `notice ${number}`,
      type: VessaToastType.Info,
      description: `Notice <b>${number}</b>`,
      displayTimeMs: DURATION.MINUTES,
    });
  }
}

/**
 * The callbacks take no arguments, because `Dialogs` has already bound them to the slot and the
 * current count.
 */
interface DialogProps {
  slot: ModalSlotId;
  onClose: () => void;
  onOpenNext: () => void;
  onRing: () => void;
}

/**
 * Several of these can be mounted at once, so the ids of the menu and the code start with the slot
 * to keep them apart. As the slot is also the key, a dialog keeps its state while others open
 * above it and loses it when closed.
 */
function Dialog({ slot, onClose, onOpenNext, onRing }: DialogProps) {
  // The menu writes here too, so the field reveals which item ran: "Copy" puts "Copied" into it.
  // "Not possible" would appear if the disabled item reacted to a click.
  const [name, setName] = useState('');
  // `VessaQRCode` only reports clicks, so the flag has to be flipped here. The sample logo draws
  // nothing, but its URL is not empty, and the enlarged code opens its menu only when it has a
  // logo.
  const [isEnlarged, setIsEnlarged] = useState(false);
  return (
    <VessaWrapperModal
      modalId={slot}
      onClose={onClose}
      headerChildren={
        <ModalBasicHeader title={slot} showExitIcon extraLeftButton={<ModalBackButton />} />
      }
      buttonChildren={
        <ModalActionsContainer buttonType={VessaButtonType.Simple}>
          <VessaButton
            text="Next"
            buttonType={VessaButtonType.Simple}
            buttonColor={VessaButtonColor.Danger}
            onClick={onOpenNext}
          />
          <VessaButton text="Ring" buttonType={VessaButtonType.Simple} onClick={onRing} />
        </ModalActionsContainer>
      }
    >
      <ModalFlexContainer>
        <ModalDescription localizerProps={{ token: 'urlOpenBrowser' }} />
        <ModalWarning localizerProps={{ token: 'errorGeneric' }} />
        <ModalSimpleVessaInput
          value={name}
          onValueChanged={setName}
          ariaLabel="Name"
          allowEscapeKeyPassthrough
        />
        <VessaTooltip content="What this is about">
          <VessaButton
            text="Menu"
            onClick={event => showContextMenu({ id: `${slot}-menu`, event })}
          />
        </VessaTooltip>
        <VessaQRCode
          id={`${slot}-code`}
          value="https://example.org"
          size={90}
          backgroundColor="white"
          foregroundColor="black"
          logoImage="data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'/>"
          loading={false}
          fullScreen={isEnlarged}
          onToggleFullScreen={() => setIsEnlarged(!isEnlarged)}
        />
      </ModalFlexContainer>
      <VessaContextMenuContainer>
        <Menu id={`${slot}-menu`} animation="fade">
          <MenuItem iconType={LUCIDE_ICONS_UNICODE.COPY} onClick={() => setName('Copied')}>
            Copy
          </MenuItem>
          <MenuItem
            iconType="bell"
            onClick={() => ToastUtils.pushedMissedCallCauseOfPermission('<Ada> & Bo')}
          >
            Tell
          </MenuItem>
          <MenuItem disabled onClick={() => setName('Not possible')}>
            Disabled
          </MenuItem>
          <SubMenuItem label="More">
            <MenuItem onClick={() => setName('First of more')}>First of more</MenuItem>
          </SubMenuItem>
          <MenuItem iconType={LUCIDE_ICONS_UNICODE.TRASH2} isDangerAction onClick={onOpenNext}>
            Delete
          </MenuItem>
        </Menu>
      </VessaContextMenuContainer>
    </VessaWrapperModal>
  );
}
