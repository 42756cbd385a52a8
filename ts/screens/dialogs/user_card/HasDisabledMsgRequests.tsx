/*
 * Draws a centred, subtle line saying that message requests are turned off, with the shortened
 * username of the given conversation, or the fallback of the username hook, filled in.
 */
import { shortenDisplayName } from '../../../messaging/profiles/shorten_display_name';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { Localizer } from '../../../ui/text/Localizer';
import { TextWithChildren } from '../../../ui/text/Text';

export function HasDisabledMsgRequests({ conversationId }: { conversationId: string }) {
  const name = shortenDisplayName(useConversationUsernameWithFallback(true, conversationId));
  return (
    <TextWithChildren $subtle $textAlign="center" $maxWidth="42ch">
      <Localizer token="messageRequestsTurnedOff" name={name} />
    </TextWithChildren>
  );
}
