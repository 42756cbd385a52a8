/*
 * Turns a list of action names into panel rows. Each name goes to its own row component, which
 * asks useConversationAction for the text, icon and callback and draws nothing when there is no
 * callback. Callers can therefore list actions without checking first whether they apply.
 */
import { isLucideIcon } from '../../../../ui/icons/font_icons';
import { PanelButtonGroup } from '../../../../ui/panel_rows/PanelButton';
import {
  PanelIconButton,
  PanelIconLucideIcon,
  PanelIconVessaLegacyIcon,
} from '../../../../ui/panel_rows/PanelIconButton';
import {
  type ConversationActionName,
  useConversationAction,
} from '../../../actions/conversation_actions';

const DANGER = 'var(--danger-color)';

interface OfConversation {
  conversationId: string;
  /** Draws the rows in red. */
  isDestructive?: boolean;
}

/** A group of rows, one for each of the actions that are offered. */
export function ActionRows({
  actions,
  ...row
}: OfConversation & { actions: ConversationActionName[] }) {
  return (
    <PanelButtonGroup>
      {actions.map(name => (
        <ActionRow key={name} name={name} {...row} />
      ))}
    </PanelButtonGroup>
  );
}

function ActionRow({
  name,
  conversationId,
  isDestructive,
}: OfConversation & { name: ConversationActionName }) {
  // A hook, so it needs a component per name: called inside the map, the number of hooks would
  // change with the length of the list.
  const action = useConversationAction(name, conversationId);
  if (!action.run) return null;
  return (
    <PanelIconButton
      text={action.text}
      subText={action.subText}
      color={isDestructive ? DANGER : undefined}
      iconElement={drawIcon(action.icon, isDestructive ? DANGER : 'var(--text-primary-color)')}
      onClick={action.run}
      dataTestId={action.rowTestId}
      subTextDataTestId={action.subTextTestId}
    />
  );
}

function drawIcon(icon: ReturnType<typeof useConversationAction>['icon'], iconColor: string) {
  // A ready element is used as it stands and ignores `iconColor`. Among strings, font icons must
  // be tested first, as whatever is left is taken for a legacy icon type.
  if (typeof icon !== 'string') return icon;
  if (isLucideIcon(icon)) return <PanelIconLucideIcon unicode={icon} />;
  return <PanelIconVessaLegacyIcon iconType={icon} iconColor={iconColor} />;
}
