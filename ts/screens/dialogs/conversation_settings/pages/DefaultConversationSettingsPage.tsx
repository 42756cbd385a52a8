/** Which rows each kind of conversation has. A row without an action leaves itself out. */
import type { ReactNode } from 'react';
import {
  useIsGroupV2,
  useWeAreAdmin,
  useWeAreCommunityAdminOrModerator,
} from '../../../../store/conversations/group_hooks';
import { useIsPrivate, useIsPublic } from '../../../../store/conversations/hooks';
import { SpacerSM } from '../../../../ui/layout/Spacer';
import { PanelButtonGroup, PanelLabelWithDescription } from '../../../../ui/panel_rows/PanelButton';
import { useShowAttachments } from '../../../actions/conversation_settings';
import { ConversationSettingsHeader } from '../header/ConversationSettingsHeader';
import {
  AttachmentsButton,
  CopyAccountIdButton,
  NotificationPanelButton,
  PinUnpinButton,
  ShowNoteToSelfButton,
} from '../rows/common_rows';
import {
  AddAdminCommunityButton,
  BanFromCommunityButton,
  CopyCommunityUrlButton,
  InviteContactsToCommunityButton,
  RemoveAdminCommunityButton,
  UnbanFromCommunityButton,
} from '../rows/community_rows';
import {
  BlockUnblockButton,
  ClearAllMessagesButton,
  DeleteDestroyedOrKickedGroupButton,
  DeleteGroupPanelButton,
  DeletePrivateContactButton,
  DeletePrivateConversationButton,
  HideNoteToSelfButton,
  LeaveCommunityPanelButton,
  LeaveGroupPanelButton,
} from '../rows/destructive_rows';
import {
  InviteContactsToGroupV2Button,
  UpdateDisappearingMessagesButton,
  UpdateGroupMembersButton,
} from '../rows/group_rows';

interface OfConversation {
  conversationId: string;
}

/** Nothing for an old group, which can only be read. */
export function DefaultConversationSettingsPage(convo: OfConversation) {
  const isPrivate = useIsPrivate(convo.conversationId);
  const isPublic = useIsPublic(convo.conversationId);
  const isGroupV2 = useIsGroupV2(convo.conversationId);
  if (!isPrivate && !isPublic && !isGroupV2) return null;
  return (
    <>
      <ConversationSettingsHeader {...convo} />
      {isPrivate && <DefaultPageForPrivate {...convo} />}
      {isPublic && <DefaultPageForCommunities {...convo} />}
      {isGroupV2 && <DefaultPageForGroupV2 {...convo} />}
      <SpacerSM />
      <DestructiveActions {...convo} />
    </>
  );
}

function DefaultPageForPrivate(convo: OfConversation) {
  return (
    <PanelButtonGroup>
      <CopyAccountIdButton {...convo} />
      <UpdateDisappearingMessagesButton {...convo} asAdmin={false} />
      <PinUnpinButton {...convo} />
      <NotificationPanelButton {...convo} />
      <AttachmentsButton {...convo} />
      <ShowNoteToSelfButton {...convo} />
    </PanelButtonGroup>
  );
}

function DefaultPageForCommunities(convo: OfConversation) {
  const mayModerate = useWeAreCommunityAdminOrModerator(convo.conversationId);
  return (
    <>
      <PanelButtonGroup>
        <CopyCommunityUrlButton {...convo} />
        <PinUnpinButton {...convo} />
        <NotificationPanelButton {...convo} />
        <InviteContactsToCommunityButton {...convo} />
        <AttachmentsButton {...convo} />
      </PanelButtonGroup>
      {mayModerate && (
        <>
          <SpacerSM />
          <AdminActions>
            <BanFromCommunityButton {...convo} />
            <UnbanFromCommunityButton {...convo} />
            <AddAdminCommunityButton {...convo} />
            <RemoveAdminCommunityButton {...convo} />
          </AdminActions>
        </>
      )}
    </>
  );
}

function DefaultPageForGroupV2(convo: OfConversation) {
  const isMember = useShowAttachments(convo) !== null;
  const weAreAdmin = useWeAreAdmin(convo.conversationId);
  return (
    <>
      {isMember && (
        <PanelButtonGroup>
          <UpdateDisappearingMessagesButton {...convo} asAdmin={false} />
          <PinUnpinButton {...convo} />
          <NotificationPanelButton {...convo} />
          <UpdateGroupMembersButton {...convo} asAdmin={false} />
          <AttachmentsButton {...convo} />
        </PanelButtonGroup>
      )}
      {weAreAdmin && (
        <AdminActions>
          <InviteContactsToGroupV2Button {...convo} />
          <UpdateGroupMembersButton {...convo} asAdmin />
          <UpdateDisappearingMessagesButton {...convo} asAdmin />
        </AdminActions>
      )}
    </>
  );
}

function AdminActions({ children }: { children: ReactNode }) {
  return (
    <>
      <PanelLabelWithDescription title={{ token: 'adminSettings' }} />
      <PanelButtonGroup>{children}</PanelButtonGroup>
    </>
  );
}

function DestructiveActions(convo: OfConversation) {
  return (
    <PanelButtonGroup>
      <BlockUnblockButton {...convo} />
      <HideNoteToSelfButton {...convo} />
      <ClearAllMessagesButton {...convo} />
      <DeletePrivateConversationButton {...convo} />
      <DeletePrivateContactButton {...convo} />
      <LeaveGroupPanelButton {...convo} />
      <DeleteGroupPanelButton {...convo} />
      <DeleteDestroyedOrKickedGroupButton {...convo} />
      <LeaveCommunityPanelButton {...convo} />
    </PanelButtonGroup>
  );
}
