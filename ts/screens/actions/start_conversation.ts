/*
 * Supplies the callbacks that open and close the left overlays for starting a conversation. They
 * only dispatch to the store: the section slice holds which overlay is open and its parameters,
 * and the groups slice also receives the name and members of a group to be created.
 */
import { groupInfoActions } from '../../store/groups/slice';
import { useAppDispatch } from '../../store/hooks';
import { clearSearch } from '../../store/search/slice';
import { useLeftOverlayModeType } from '../../store/section/selectors';
import { sectionActions } from '../../store/section/slice';

/** Returns a function that opens the "New chat" overlay, or closes the overlay that is open. */
export function useNewConversationCallback(): () => void {
  const dispatch = useAppDispatch();
  // Read while rendering, so the callback acts on the overlay state of the render that created it.
  const isOverlayOpen = useLeftOverlayModeType() !== undefined;
  return () => {
    // The search is cleared in both cases, whether the overlay opens or closes.
    dispatch(clearSearch());
    dispatch(
      isOverlayOpen
        ? sectionActions.resetLeftOverlayMode()
        : sectionActions.setLeftOverlayMode({ type: 'choose-action', params: null }),
    );
  };
}

/** Returns functions that open the overlays for starting a conversation. */
export function useOverlayChooseAction() {
  const dispatch = useAppDispatch();
  const { setLeftOverlayMode } = sectionActions;
  return {
    openNewMessage: (initialInputValue = '') =>
      dispatch(setLeftOverlayMode({ type: 'message', params: { initialInputValue } })),
    // The name goes to the overlay and to the groups slice. Called without arguments, it sets an
    // empty name and no members.
    openCreateGroup(name = '', members: string[] = []) {
      dispatch(setLeftOverlayMode({ type: 'closed-group', params: { initialInputValue: name } }));
      dispatch(groupInfoActions.updateGroupCreationName({ name }));
      dispatch(groupInfoActions.setSelectedGroupMembers({ membersToSet: members }));
    },
    openJoinCommunity: (initialInputValue = '') =>
      dispatch(setLeftOverlayMode({ type: 'open-group', params: { initialInputValue } })),
    inviteAFriend: () => dispatch(setLeftOverlayMode({ type: 'invite-a-friend', params: null })),
  };
}
