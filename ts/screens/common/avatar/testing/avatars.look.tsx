/*
 * Renders sample avatars in every size, then the large ones with their buttons. A store filled
 * with four made-up conversations supplies the names and members that Avatar looks up by id, so
 * the samples must stay inside the Provider.
 */
import { Provider } from 'react-redux';
import type { ConversationModelProps } from '../../../../shared/conversation_records';
import { NO_CONVERSATIONS } from '../../../../store/conversations/lookup';
import { getEmptyConversationState } from '../../../../store/conversations/state';
import { createStore } from '../../../../store/store';
import { Samples } from '../../../../ui/testing/samples';
import { Avatar } from '../Avatar';
import { AvatarSize } from '../avatar_size';
import { AvatarExitQrCodeButton, AvatarQrCodeButton } from '../buttons';
import { UploadFirstImageButton } from '../UploadFirstImageButton';

/**
 * Each id is 05 followed by 64 equal digits, 66 characters in all.
 */
const [AMAKA, BISI] = ['a', 'b'].map(digit => `05${digit.repeat(64)}`);
/**
 * Wider than high, 4 by 3, so that the samples show how a picture that isn't square fits into the
 * round avatar.
 */
const DRAWING =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><path fill="teal" d="M0 0h4v3H0z"/><path fill="gold" d="M0 3l2-2 2 2z"/></svg>';
/**
 * Created once when the module loads, so all samples share one URL and new renders don't create
 * more.
 */
const PICTURE = URL.createObjectURL(new Blob([DRAWING], { type: 'image/svg+xml' }));

/**
 * The two groups differ in their members: the first lists two people for the collage, the second
 * lists none. The cast is needed because each entry has only a few of the fields.
 */
const conversations = [
  { id: AMAKA, type: 'private', isPrivate: true, displayNameInProfile: 'Amaka' },
  { id: BISI, type: 'private', isPrivate: true, displayNameInProfile: 'bisi' },
  { id: '05c', type: 'group', members: [AMAKA, BISI] },
  { id: '05d', type: 'group' },
] as ConversationModelProps[];

const store = createStore({
  conversations: {
    ...getEmptyConversationState(),
    conversationLookup: NO_CONVERSATIONS.with(conversations),
  },
});

/**
 * The address "blob:nothing" has no object behind it, which exercises the fallback to the initial
 * of the forced name. The button samples use only XL and HUGE, since the buttons throw for other
 * sizes, and the divs with relative position give the absolutely placed buttons their reference
 * box.
 */
export default function Avatars() {
  return (
    <Provider store={store}>
      {Object.values(AvatarSize).map(size => (
        <Samples key={size} title={`${size} px`}>
          {conversations.map(({ id }) => (
            <Avatar key={id} pubkey={id} size={size} />
          ))}
          <Avatar pubkey={BISI} size={size} showCrown />
          <Avatar forcedAvatarPath={PICTURE} size={size} tabIndex={0} />
          <Avatar forcedAvatarPath="blob:nothing" forcedName="Chidi" size={size} />
        </Samples>
      ))}
      <Samples title="With buttons">
        {[AvatarSize.XL, AvatarSize.HUGE].map(size => (
          <div key={size} style={{ position: 'relative' }}>
            <Avatar forcedAvatarPath={PICTURE} size={size} onPlusAvatarClick={() => {}} />
            <AvatarQrCodeButton avatarSize={size} onQRClick={() => {}} />
          </div>
        ))}
        <Avatar pubkey="05c" size={AvatarSize.HUGE} onPlusAvatarClick={() => {}} />
        <UploadFirstImageButton onClick={() => {}} />
        <div style={{ position: 'relative', width: 90, height: 90, background: 'white' }}>
          <AvatarExitQrCodeButton onExitQrCodeView={() => {}} />
        </div>
      </Samples>
    </Provider>
  );
}
