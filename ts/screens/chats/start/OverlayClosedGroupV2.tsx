import { type KeyboardEvent, useState } from 'react';
import { tr, tStripped } from '../../../localization/locale_tools';
import { VessaButtonColor } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { initNewGroupInWrapper } from '../../../store/groups/changes';
import { useIsCreatingGroupFromUIPending } from '../../../store/groups/selectors';
import { groupInfoActions } from '../../../store/groups/slice';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { useContactsToInviteTo } from '../../../store/search/contacts_to_invite';
import { useOurPkStr } from '../../../store/user/selectors';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { VessaToggle } from '../../../ui/buttons/VessaToggle';
import { SimpleVessaTextarea } from '../../../ui/inputs/SimpleVessaTextarea';
import { isEnterKey } from '../../../ui/keyboard/key_predicates';
import { VirtualRows } from '../../../ui/layout/VirtualRows';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { VALIDATION } from '../../../util/constants';
import { getFeatureFlagMemo } from '../../../util/feature_flags';
import { trimWhitespace } from '../../../util/string';
import { ZUVODIZU_CONSTANTS } from '../../../util/zuvodizu_constants';
import { MemberListItem } from '../../common/MemberListItem';
import { NoContacts, NothingFound } from '../../common/search/nobody';
import { VessaSearchInput } from '../../common/search/VessaSearchInput';
import styles from './start.module.css';
import { useStartingChat } from './use_starting_chat';

const ROW_HEIGHT = 50;
const { BASE_GROUP_MAX_NAME_LENGTH } = ZUVODIZU_CONSTANTS;

/** Creates a group. Name and members are in the store, so that `openCreateGroup` can fill them in. */
export function OverlayClosedGroupV2() {
  const dispatch = useAppDispatch();
  const us = useOurPkStr();
  const typedName = useAppSelector(state => state.groups.creationGroupName);
  const name = trimWhitespace(typedName);
  const selected = useAppSelector(state => state.groups.creationMembersSelected);
  const { isStarting, start, formProps } = useStartingChat();
  const isCreating = useIsCreatingGroupFromUIPending() || isStarting;
  const { contactsToInvite, searchTerm } = useContactsToInviteTo('create-group');
  const [error, setError] = useState('');
  const [inviteAsAdmin, setInviteAsAdmin] = useState(false);
  const hasNobody = searchTerm === undefined && contactsToInvite.length === 0;

  const create = () => {
    setError('');
    if (isCreating) return;
    const problem = findProblem(name, selected);
    if (problem) ToastUtils.pushToastError(...problem);
    else if (name.length > BASE_GROUP_MAX_NAME_LENGTH) setError(tr('groupNameEnterShorter'));
    else {
      const members = [...selected, us];
      const creation = initNewGroupInWrapper({ groupName: name, members, us, inviteAsAdmin });
      void start(async () => {
        const result = await dispatch(creation);
        return initNewGroupInWrapper.fulfilled.match(result) ? result.payload : undefined;
      });
    }
  };
  return (
    <div {...formProps} className={`${styles.content} ${styles.form} ${focusVisibleDisabled}`}>
      <SimpleVessaTextarea
        placeholder={tr('groupNameEnter')}
        ariaLabel={tr('groupNameEnter')}
        value={typedName}
        onValueChanged={text => dispatch(groupInfoActions.updateGroupCreationName({ name: text }))}
        onEnterPressed={create}
        singleLine
        autoFocus
        allowEscapeKeyPassthrough
        disabled={isCreating || hasNobody}
        providedError={error}
        textSize="md"
        maxLength={BASE_GROUP_MAX_NAME_LENGTH}
        inputDataTestId="new-closed-group-name"
        errorDataTestId="error-message"
      />
      {getFeatureFlagMemo('useClosedGroupV2QAButtons') && (
        <div className={styles.switch}>
          Invite as admin?
          <VessaToggle
            active={inviteAsAdmin}
            ariaLabel="Invite as admin?"
            onClick={() => setInviteAsAdmin(!inviteAsAdmin)}
          />
        </div>
      )}
      <div className={styles.search}>
        <VessaSpinner $loading={isCreating} $height="100%" />
        <VessaSearchInput searchType="create-group" />
      </div>
      {contactsToInvite.length > 0 ? (
        <Candidates
          ids={contactsToInvite}
          selected={selected}
          disabled={isCreating}
          onEnter={create}
        />
      ) : (
        <div className={styles.list}>{hasNobody ? <NoContacts /> : <NothingFound />}</div>
      )}
      <div className={styles.create}>
        <VessaButton
          text={tr('create')}
          buttonColor={VessaButtonColor.PrimaryDark}
          disabled={isCreating || (!name && selected.length === 0)}
          onClick={create}
          dataTestId="create-group-button"
        />
      </div>
    </div>
  );
}

function findProblem(name: string, selected: string[]): [id: string, text: string] | undefined {
  if (!name) return ['invalidGroupName', tStripped('groupNameEnterPlease')];
  if (name.length > BASE_GROUP_MAX_NAME_LENGTH) return undefined;
  if (selected.length === 0)
    return ['pickClosedGroupMember', tStripped('groupCreateErrorNoMembers')];
  // `selected` does not include us.
  if (selected.length >= VALIDATION.CLOSED_GROUP_SIZE_LIMIT) {
    return ['closedGroupMaxSize', tStripped('groupAddMemberMaximum')];
  }
  return undefined;
}

interface CandidatesProps {
  ids: string[];
  selected: string[];
  disabled: boolean;
  /** Called for Enter on a selected person. Without this, Enter would deselect the person. */
  onEnter: () => void;
}

function Candidates({ ids, selected, disabled, onEnter }: CandidatesProps) {
  const dispatch = useAppDispatch();
  const handleKey = (event: KeyboardEvent) => {
    if (!isEnterKey(event) || !(event.target as Element).matches('[aria-pressed="true"]')) return;
    event.preventDefault();
    onEnter();
  };
  return (
    <VirtualRows className={styles.list} keys={ids} rowHeight={ROW_HEIGHT} onKeyDown={handleKey}>
      {(index, place) => (
        <div style={place}>
          <MemberListItem
            pubkey={ids[index]}
            isSelected={selected.includes(ids[index])}
            disabled={disabled}
            onSelect={memberToAdd =>
              dispatch(groupInfoActions.addSelectedGroupMember({ memberToAdd }))
            }
            onUnselect={memberToRemove =>
              dispatch(groupInfoActions.removeSelectedGroupMember({ memberToRemove }))
            }
          />
        </div>
      )}
    </VirtualRows>
  );
}
