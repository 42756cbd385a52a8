import { useCallback, useEffect, useState } from 'react';
import { listen } from '../../../shared/events';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { useSelectedConversationKey } from '../../../store/conversations/selected';
import { PanelButtonGroup } from '../../../ui/panel_rows/PanelButton';
import { DURATION } from '../../../util/constants';
import { usePolling } from '../../common/hooks/use_polling';
import { MediaGallery } from './gallery/MediaGallery';
import { getMediaGalleryProps } from './media_gallery_props';
import { Header, StyledScrollContainer } from './parts';

export function RightPanelMedia() {
  const id = useSelectedConversationKey();
  // When another chat opens, its new React key empties the list. So files are never shown under the name of
  // the wrong chat.
  return id && <Media key={id} conversationId={id} />;
}

function Media({ conversationId }: { conversationId: string }) {
  const name = useConversationUsernameWithFallback(true, conversationId);
  const [removals, setRemovals] = useState(0);
  useEffect(
    () =>
      listen('messagesGone', gone => {
        if (gone.conversationId === conversationId) setRemovals(count => count + 1);
      }),
    [conversationId],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: read again after each removal
  const read = useCallback(() => getMediaGalleryProps(conversationId), [conversationId, removals]);
  const { data } = usePolling(read, 10 * DURATION.SECONDS, 'RightPanelMedia');
  return (
    <StyledScrollContainer>
      <Header title={name} />
      <PanelButtonGroup isSidePanel>
        {/* Wait for the files before saying that there are none. */}
        {data && <MediaGallery {...data} />}
      </PanelButtonGroup>
    </StyledScrollContainer>
  );
}
