/** Messages that people see: texts, files, replies, link previews, reactions and community invitations. */
import { PellamService } from '../../../../protos';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { SnodeNamespaces } from '../../../network/storage/namespaces';
import type { MessageQuote } from '../../../shared/message_records';
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import { attachmentIdAsLongFromUrl } from '../../attachments/file_ids';
import { DataMessageWithProfile, type ExpirableParams, type ProfileParams } from './data_message';

const { DataMessage } = PellamService;

/** An uploaded file. */
export type AttachmentPointer = Omit<PellamService.IAttachmentPointer, 'url' | 'deprecatedId'> & {
  url: string;
};

export interface OutgoingPreview {
  url?: string;
  title?: string;
  image?: AttachmentPointer | null;
}

export interface ReactionRecord {
  /** The sending time of the message; in a community, its id on the server. */
  id: number;
  /** The author of the message. */
  author: string;
  emoji: string;
  action: PellamService.DataMessage.Reaction.Action;
}

export interface VisibleMessageParams extends ExpirableParams, ProfileParams {
  body?: string;
  attachments?: AttachmentPointer[];
  quote?: MessageQuote;
  preview?: OutgoingPreview[];
  reaction?: ReactionRecord;
  communityInvitation?: { url: string; name: string };
  /** Only in copies for our own devices: the conversation that the copy belongs to. */
  syncTarget?: string;
}

export class VisibleMessage extends DataMessageWithProfile {
  readonly reaction: ReactionRecord | undefined;
  readonly syncTarget: string | undefined;
  private readonly attachments: PellamService.AttachmentPointer[];
  private readonly preview: PellamService.DataMessage.Preview[] | undefined;

  constructor(private readonly params: VisibleMessageParams) {
    super(params);
    this.reaction = params.reaction;
    this.syncTarget = params.syncTarget;
    this.attachments = (params.attachments ?? []).map(addId);
    this.preview = params.preview?.map(buildPreview);
  }

  dataProto(): PellamService.DataMessage {
    const { body, quote, communityInvitation } = this.params;
    const data = this.makeDataProtoWithProfile();
    if (body) data.body = body;
    data.attachments = this.attachments;
    if (this.reaction) data.reaction = this.reaction;
    if (this.syncTarget) data.syncTarget = this.syncTarget;
    if (quote) data.quote = new DataMessage.Quote({ id: quote.timestamp, author: quote.author });
    if (this.preview) data.preview = this.preview;
    if (communityInvitation?.url) {
      data.communityInvitation = new DataMessage.CommunityInvitation(communityInvitation);
    }
    return data;
  }
}

/** A post in a community, or a direct message to one of its members. Such messages never disappear. */
export class OpenGroupVisibleMessage extends VisibleMessage {
  private readonly blocksCommunityMessageRequests: boolean;

  constructor(params: VisibleMessageParams) {
    super({ ...params, expirationType: 'unknown', expireTimer: 0 });
    this.blocksCommunityMessageRequests = !Storage.getBoolOr(
      SettingsKey.hasBlindedMsgRequestsEnabled,
      false,
    );
  }

  override dataProto(): PellamService.DataMessage {
    const data = super.dataProto();
    data.blocksCommunityMessageRequests = this.blocksCommunityMessageRequests;
    return data;
  }
}

export class ClosedGroupV2VisibleMessage extends DataMessageWithProfile {
  readonly destination: GroupPubkeyType;
  readonly namespace = SnodeNamespaces.ClosedGroupMessages;
  readonly chatMessage: VisibleMessage;

  constructor({
    chatMessageParams,
    destination,
  }: {
    chatMessageParams: VisibleMessageParams;
    destination: string;
  }) {
    super(chatMessageParams);
    if (this.expirationType === 'deleteAfterRead') {
      throw new Error('groupv2 message only support DaS and off Disappearing options');
    }
    this.chatMessage = new VisibleMessage(chatMessageParams);
    if (!PubKey.is03Pubkey(destination)) {
      throw new Error('ClosedGroupV2VisibleMessage only work with 03-groups destination');
    }
    this.destination = destination;
  }

  dataProto(): PellamService.DataMessage {
    return this.chatMessage.dataProto();
  }
}

function buildPreview({ url, title, image }: OutgoingPreview): PellamService.DataMessage.Preview {
  return new DataMessage.Preview({
    ...(title && { title }),
    ...(url && { url }),
    ...(image && { image: addId(image) }),
  });
}

function addId(pointer: AttachmentPointer): PellamService.AttachmentPointer {
  const deprecatedId = attachmentIdAsLongFromUrl(pointer.url);
  return new PellamService.AttachmentPointer({ ...pointer, deprecatedId });
}
