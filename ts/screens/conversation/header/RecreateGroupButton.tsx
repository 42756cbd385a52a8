import { tr } from '../../../localization/locale_tools';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { ConversationTypeEnum } from '../../../shared/conversation_records';
import {
  useConversationPropsById,
  useConversationUsernameWithFallback,
} from '../../../store/conversations/hooks';
import {
  useSelectedConversationKey,
  useSelectedIsLegacyGroup,
  useSelectedWeAreAdmin,
} from '../../../store/conversations/selected';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { CONVERSATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { confirmFirst } from '../../actions/confirm';
import { useOverlayChooseAction } from '../../actions/start_conversation';

/**
 * Lets the admin of a legacy group, which is read-only, create a new group with the same members. The old
 * group is kept.
 */
export function RecreateGroupButton() {
  const id = useSelectedConversationKey();
  const isLegacyGroup = useSelectedIsLegacyGroup();
  const weAreAdmin = useSelectedWeAreAdmin();
  const name = useConversationUsernameWithFallback(true, id);
  const members = useConversationPropsById(id)?.members ?? [];
  const { openCreateGroup } = useOverlayChooseAction();
  if (!isLegacyGroup || !weAreAdmin) return null;
  const ask = async () => {
    await ensureMemberConvosExist(members);
    confirmFirst({
      title: { token: 'recreateGroup' },
      i18nMessage: { token: 'legacyGroupChatHistory' },
      okText: { token: 'theContinue' },
      onClickOk: () => openCreateGroup(name, members),
    });
  };
  return <VessaButton text={tr('recreateGroup')} onClick={ask} />;
}

/**
 * Creates a conversation with each member who has none yet, since the dialog for a new group only offers
 * people with a conversation.
 */
async function ensureMemberConvosExist(members: string[]): Promise<void> {
  try {
    for (const id of members) {
      const convo = await ConvoHub.use().getOrCreateAndWait(id, ConversationTypeEnum.PRIVATE);
      if (convo.isActive()) continue;
      convo.setActiveAt(CONVERSATION.LAST_JOINED_FALLBACK_TIMESTAMP);
      await convo.commit();
    }
  } catch (error) {
    log.warn('recreate group: failed to recreate a member convo', error);
  }
}
