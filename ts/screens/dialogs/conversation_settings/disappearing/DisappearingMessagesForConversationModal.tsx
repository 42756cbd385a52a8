/*
 * Joins the two lists of choices, mode and time, with a button that saves them. Both lists and the
 * button work on one object from useTimerChoice, so a change of mode is seen at once by the list
 * of times. Nothing is written until the button is clicked, and the function that leaves the page
 * is passed along to run after saving.
 */
import { tr } from '../../../../localization/locale_tools';
import {
  type ConversationSettingsModalState,
  VessaButtonColor,
  VessaButtonType,
} from '../../../../shared/dialogs';
import { useIsClosedGroup } from '../../../../store/conversations/hooks';
import { ModalBottomButtonWithBorder, ModalDescription } from '../../../../ui/dialog/parts';
import { SpacerLG } from '../../../../ui/layout/Spacer';
import { VessaSpinner } from '../../../../ui/loading/VessaSpinner';
import { useCloseActionFromPage } from '../pages/page_hooks';
import { SettingsSubPage } from '../pages/SettingsSubPage';
import { DisappearingModes } from './DisappearingModes';
import { TimeOptions } from './TimeOptions';
import { useTimerChoice } from './use_timer_choice';

/** The page on which the timer of disappearing messages is set. */
export function DisappearingMessagesForConversationModal(state: ConversationSettingsModalState) {
  const isGroup = useIsClosedGroup(state.conversationId);
  const leave = useCloseActionFromPage(state);
  // The unsaved choice lives in this component. It has to be created once here: if each list
  // called the hook itself, they would hold separate choices and the button would save neither.
  const choice = useTimerChoice(state.conversationId);
  // A spinner takes the button's place while saving, so a second click can't start another save.
  // In a group the button is disabled for members who aren't admins.
  return (
    <SettingsSubPage
      state={state}
      button={
        choice.isSaving ? (
          <VessaSpinner $loading />
        ) : (
          <ModalBottomButtonWithBorder
            text={tr('set')}
            buttonType={VessaButtonType.Outline}
            buttonColor={VessaButtonColor.PrimaryDark}
            disabled={choice.isLocked}
            dataTestId="disappear-set-button"
            onClick={() => choice.save(leave)}
          />
        )
      }
    >
      <DisappearingModes {...choice} />
      <TimeOptions {...choice} />
      {isGroup && (
        <>
          <SpacerLG />
          <GroupHint token="disappearingMessagesDescription" />
          <GroupHint token="disappearingMessagesOnlyAdmins" />
        </>
      )}
    </SettingsSubPage>
  );
}

const HINT = { color: 'var(--text-secondary-color)', fontSize: 'var(--font-size-sm)' };

function GroupHint({
  token,
}: {
  /**
   * Limited to these two tokens, so that the token alone is enough as localizer props, with no
   * further arguments.
   */
  token: 'disappearingMessagesDescription' | 'disappearingMessagesOnlyAdmins';
}) {
  return <ModalDescription localizerProps={{ token }} style={HINT} />;
}
