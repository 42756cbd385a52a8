/*
 * Stacks the identity of a conversation at the top of its settings and decides which parts fit its
 * kind: private chat, own chat, group or community. The conversation id is passed down to each
 * part, and those defined here look up the rest in the store. Only the community address is
 * fetched separately, because it isn't part of the id.
 */
import { useEffect, useState } from 'react';
import { VessaUtilUserGroups } from '../../../../messaging/config_sync/mirrors/user_groups';
import { PubKey } from '../../../../shared/pub_key';
import { useIsMe, useIsPrivate, useIsPublic } from '../../../../store/conversations/hooks';
import { useEditProfilePictureCallback } from '../../../actions/group_details';
import { AccountIdPill } from '../../../common/identity/AccountIdPill';
import { ProfileHeader } from '../../../common/identity/ProfileHeader';
import { QRView } from '../../../common/identity/QRView';
import { VessaIDNotEditable } from '../../../common/identity/VessaIDNotEditable';
import { ConversationTitleDialog } from './ConversationTitleDialog';
import { Description } from './Description';
import styles from './header.module.css';
import { UsernameFallback } from './UsernameFallback';

interface OfConversation {
  conversationId: string;
}

/** Picture, name, description and account id of the conversation. */
export function ConversationSettingsHeader(convo: OfConversation) {
  return (
    <div className={styles.column}>
      <Picture {...convo} />
      <ConversationTitleDialog {...convo} editable />
      <UsernameFallback {...convo} />
      <Description {...convo} />
      <AccountId {...convo} />
    </div>
  );
}

/**
 * Shows the picture. A click on its button replaces it with a QR code of the account id or community address.
 */
function Picture({ conversationId }: OfConversation) {
  const [isQrShown, setIsQrShown] = useState(false);
  const [isEnlarged, setIsEnlarged] = useState(false);
  const address = useCommunityAddress(conversationId);
  const isMe = useIsMe(conversationId);
  const isPrivate = useIsPrivate(conversationId);
  const isPublic = useIsPublic(conversationId);
  const changePicture = useEditProfilePictureCallback(conversationId);
  // Blinded ids get no QR code, nor does the user's own chat. Groups are neither public nor
  // private, so they get none either.
  const hasQrCode = isPublic || (isPrivate && !isMe && !PubKey.isBlinded(conversationId));
  // All hooks stand above this return, since React needs them in the same order whether the
  // picture or the code is shown.
  if (isQrShown) {
    // In a private chat the address stays undefined, so the code holds the conversation id, which
    // is the account id there.
    return <QRView vessaID={address ?? conversationId} onExit={() => setIsQrShown(false)} />;
  }
  // Null handlers mark what isn't on offer: the picture can't be changed from here in the user's
  // own chat or in a community.
  return (
    <ProfileHeader
      conversationId={conversationId}
      avatarPath={null}
      onPlusAvatarClick={isMe || isPublic ? null : changePicture}
      onQRClick={hasQrCode ? () => setIsQrShown(true) : null}
      enlargedImage={isEnlarged}
      toggleEnlargedImage={() => setIsEnlarged(!isEnlarged)}
      dataTestId="profile-picture"
    />
  );
}

/** Returns the address with the server's public key, which is needed for joining. */
function useCommunityAddress(conversationId: string): string | undefined {
  const isPublic = useIsPublic(conversationId);
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    // Other kinds of conversation have no address, so they skip the lookup.
    if (!isPublic) return;
    // The lookup is asynchronous, so the first render has no address. A failed lookup is ignored
    // and leaves it as it was.
    VessaUtilUserGroups.getCommunityByConvoIdNotCached(conversationId).then(
      community => setAddress(community?.fullUrlWithPubkey),
      () => {},
    );
  }, [isPublic, conversationId]);
  return address;
}

function AccountId({ conversationId }: OfConversation) {
  const isMe = useIsMe(conversationId);
  const isPrivate = useIsPrivate(conversationId);
  // Groups and communities have no account id to show. This return must come before the check
  // below, which is meant for private chats only.
  if (!isPrivate) return null;
  // A blinded id must not be presented as an account id, so reaching this point with one is
  // treated as a programming error.
  if (PubKey.isBlinded(conversationId)) throw new Error('AccountId: Blinded conversationId');
  return (
    <>
      <AccountIdPill accountType={isMe ? 'ours' : 'theirs'} />
      <VessaIDNotEditable
        vessaId={conversationId}
        displayType="2lines"
        style={{ color: 'var(--text-primary-color)' }}
        dataTestId="account-id"
      />
    </>
  );
}
