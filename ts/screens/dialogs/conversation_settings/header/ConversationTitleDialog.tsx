/*
 * Draws the conversation's name as a heading that can double as an edit button. Hooks look up the
 * kind of conversation, the name and the two possible edit callbacks; the component folds these
 * into one optional click handler and one test id.
 */
import { tr } from '../../../../localization/locale_tools';
import {
  useConversationUsernameWithFallback,
  useIsClosedGroup,
  useIsMe,
  useIsPublic,
} from '../../../../store/conversations/hooks';
import { H5 } from '../../../../ui/text/Heading';
import { useShowUpdateGroupOrCommunityDetailsCb } from '../../../actions/group_details';
import { useChangeNickname } from '../../../actions/nickname';

interface ConversationTitleDialogProps {
  conversationId: string;
  /** If true, a click opens the dialog that changes the name, provided that we may change it. */
  editable: boolean;
}

export function ConversationTitleDialog({
  conversationId,
  editable,
}: ConversationTitleDialogProps) {
  const isMe = useIsMe(conversationId);
  const isPublic = useIsPublic(conversationId);
  const isGroup = useIsClosedGroup(conversationId);
  const name = useConversationUsernameWithFallback(true, conversationId);
  const changeNickname = useChangeNickname(conversationId);
  const changeDetails = useShowUpdateGroupOrCommunityDetailsCb(conversationId);
  // A nickname callback wins over the one for group or community details. With `editable` false,
  // or with neither callback, the result is undefined, so the heading gets neither a click handler
  // nor a pointer cursor.
  const edit = (editable && (changeNickname ?? changeDetails)) || undefined;
  return (
    <H5
      alignText="center"
      dataTestId={isPublic ? 'community-name' : isGroup ? 'group-name' : 'preferred-display-name'}
      style={{ overflowWrap: 'anywhere', lineHeight: 1.2, cursor: edit && 'pointer' }}
      onClick={edit}
    >
      {isMe ? tr('you') : name}
    </H5>
  );
}
