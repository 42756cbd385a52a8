import { useRef } from 'react';
import { tr } from '../../../localization/locale_tools';
import { VessaButtonColor, VessaButtonType } from '../../../shared/dialogs';
import { useSelectedConversationKey } from '../../../store/conversations/selected';
import { resetSelectedMessageIds } from '../../../store/conversations/slice';
import { getAppDispatch, useAppSelector } from '../../../store/hooks';
import { VessaButton, VessaButtonShape } from '../../../ui/buttons/VessaButton';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { isBackspace, isDeleteKey, isEscapeKey } from '../../../ui/keyboard/key_predicates';
import { isEditableTarget } from '../../../ui/keyboard/keys';
import { VessaFocusTrap } from '../../../ui/VessaFocusTrap';
import { useDeleteMessagesCb } from '../../actions/delete_messages/delete_messages';
import { useIsMainScreenFree } from '../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../common/keyboard/use_window_key_down';
import styles from './header.module.css';

/** What can be done with the messages that are selected. */
export function SelectionOverlay() {
  const dispatch = getAppDispatch();
  const isFree = useIsMainScreenFree();
  const closeButton = useRef<HTMLButtonElement>(null);
  const close = () => dispatch(resetSelectedMessageIds());
  const deleteMessages = useDeleteMessagesCb(useSelectedConversationKey());
  const selectedMessageIds = useAppSelector(state => state.conversations.selectedMessageIds);
  const askToDelete = () => void deleteMessages?.(selectedMessageIds, null);
  useWindowKeyDown(event => {
    if (!isFree || isEditableTarget(event.target)) return;
    if (isEscapeKey(event)) close();
    else if (isBackspace(event) || isDeleteKey(event)) askToDelete();
    else return;
    event.preventDefault();
  });
  return (
    <VessaFocusTrap
      focusTrapId="SelectionOverlay"
      initialFocus={() => closeButton.current!}
      clickOutsideDeactivates={({ target }) => isEditableTarget(target)}
    >
      <div className={styles.selection}>
        <VessaLucideIconButton
          ref={closeButton}
          unicode={LUCIDE_ICONS_UNICODE.X}
          iconSize="large"
          ariaLabel={tr('close')}
          onClick={close}
        />
        <VessaButton
          text={tr('delete')}
          buttonColor={VessaButtonColor.Danger}
          buttonType={VessaButtonType.Solid}
          buttonShape={VessaButtonShape.Square}
          dataTestId="delete-selected-messages"
          onClick={askToDelete}
        />
      </div>
    </VessaFocusTrap>
  );
}
