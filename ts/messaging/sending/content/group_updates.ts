/**
 * The control messages of groups. Changes that only admins may make are signed with the group's secret key,
 * and members verify them with the group's id.
 */
import { PellamService } from '../../../../protos';
import { SnodeNamespaces } from '../../../network/storage/namespaces';
import { assertUnreachable } from '../../../shared/config_records';
import type { GroupPubkeyType, PubkeyType } from '../../../shared/pub_key';
import type { LibSodiumWrappers } from '../../../util/sodium_utils';
import { stringToUint8Array } from '../../../util/string';
import {
  DataMessageNoProfile,
  DataMessageWithProfile,
  type ExpirableParams,
  type ProfileParams,
} from './data_message';
import { Preconditions } from './preconditions';

const { DataMessage, GroupUpdateMemberChangeMessage: MemberChange } = PellamService;
const { GroupUpdateInfoChangeMessage: InfoChange } = PellamService;

/**
 * The length of a detached Ed25519 signature, as sign() returns it.
 */
const SIGNATURE_BYTES = 64;
const MEMBER_AUTH_BYTES = 100;
const SEED_BYTES = 32;

interface GroupParams extends ExpirableParams {
  groupPk: GroupPubkeyType;
}

/**
 * Message parameters extend this, so a class can hand its whole params object to sign().
 */
interface SigningParams {
  /** The group's secret key (64 bytes), which only admins have. */
  secretKey: Uint8Array;
  /**
   * Passed in already loaded, because updateProto is synchronous and could not wait for the
   * library.
   */
  sodium: LibSodiumWrappers;
}

/**
 * Base of the updates that are sent without our profile. Encoding runs from contentProto through
 * dataProto to updateProto, so a subclass supplies only the inner message.
 */
export abstract class GroupUpdateMessageNoProfile extends DataMessageNoProfile {
  readonly destination: GroupPubkeyType;
  readonly namespace = SnodeNamespaces.ClosedGroupMessages;

  constructor(params: GroupParams) {
    super(params);
    this.destination = checkGroup(params.groupPk);
  }

  /**
   * Called at each encoding. Base constructors must not call it, since subclasses have their
   * params only after super() has returned.
   */
  protected abstract updateProto(): PellamService.IGroupUpdateMessage;

  dataProto(): PellamService.DataMessage {
    return new DataMessage({ groupUpdateMessage: this.updateProto() });
  }
}

/**
 * Like the class above, but with our profile in the same DataMessage. It sets no namespace,
 * because invitations and promotions go to a person; the response to an invitation, which goes to
 * the group, adds its own.
 */
export abstract class GroupUpdateMessageWithProfile extends DataMessageWithProfile {
  /**
   * The id of the group, even in messages that are sent to a person.
   */
  readonly destination: GroupPubkeyType;

  constructor(params: GroupParams & ProfileParams) {
    super(params);
    this.destination = checkGroup(params.groupPk);
  }

  protected abstract updateProto(): PellamService.IGroupUpdateMessage;

  dataProto(): PellamService.DataMessage {
    // The profile comes first, since this call creates the DataMessage to which the update is then
    // added.
    const data = this.makeDataProtoWithProfile();
    data.groupUpdateMessage = new PellamService.GroupUpdateMessage(this.updateProto());
    return data;
  }
}

interface InfoChangeParams extends GroupParams, SigningParams {
  typeOfChange: PellamService.GroupUpdateInfoChangeMessage.Type;
  updatedName?: string;
  updatedExpirationSeconds?: number;
}

/**
 * Announces a change to the group itself, such as a new name or timer. Arguments are checked at
 * construction, while the signature is made at each encoding.
 */
export class GroupUpdateInfoChangeMessage extends GroupUpdateMessageNoProfile {
  constructor(private readonly params: InfoChangeParams) {
    super(params);
    // A missing timer counts as 0 here and in updateProto, so it passes the check below.
    const { typeOfChange, updatedName, updatedExpirationSeconds: seconds = 0 } = params;
    if (typeOfChange === InfoChange.Type.NAME && !updatedName) {
      throw new Error('A group needs a name');
    }
    const isTimer = typeOfChange === InfoChange.Type.DISAPPEARING_MESSAGES;
    // Refuses NaN and infinite values as well as negative ones.
    if (isTimer && !(Number.isFinite(seconds) && seconds >= 0)) {
      throw new Error('Invalid disappearing message timer. Must be finite and >=0');
    }
  }

  protected updateProto(): PellamService.IGroupUpdateMessage {
    const { typeOfChange: type, updatedName, updatedExpirationSeconds = 0 } = this.params;
    // Members must rebuild exactly this text, which has no separators: type 1 at time
    // 1700000000000 gives INFO_CHANGE11700000000000. As the time is part of it, giving the message
    // another time later would invalidate the signature.
    const text = `INFO_CHANGE${type}${this.createAtNetworkTimestamp}`;
    // Only the field that belongs to the type is sent. Spreading false adds nothing.
    return {
      infoChangeMessage: {
        type,
        adminSignature: sign(text, this.params),
        ...(type === InfoChange.Type.NAME && { updatedName }),
        ...(type === InfoChange.Type.DISAPPEARING_MESSAGES && {
          updatedExpiration: updatedExpirationSeconds,
        }),
      },
    };
  }
}

type MemberChangeType = 'added' | 'addedWithHistory' | 'removed' | 'promoted';

/**
 * Only the list that belongs to typeOfChange is used; the other two are ignored.
 */
interface MemberChangeParams extends GroupParams, SigningParams {
  typeOfChange: MemberChangeType;
  added?: PubkeyType[];
  removed?: PubkeyType[];
  promoted?: PubkeyType[];
}

/**
 * Both ways of adding have the same wire type. Receivers tell them apart by historyShared, which
 * updateProto sets for addedWithHistory.
 */
const WIRE_TYPES = {
  added: MemberChange.Type.ADDED,
  addedWithHistory: MemberChange.Type.ADDED,
  removed: MemberChange.Type.REMOVED,
  promoted: MemberChange.Type.PROMOTED,
};

export class GroupUpdateMemberChangeMessage extends GroupUpdateMessageNoProfile {
  readonly typeOfChange: MemberChangeType;
  readonly memberVessaIds: PubkeyType[];

  constructor(private readonly params: MemberChangeParams) {
    super(params);
    this.typeOfChange = params.typeOfChange;
    // A missing list is treated as an empty one and refused. For example, typeOfChange 'promoted'
    // with members only in added throws.
    this.memberVessaIds = chooseMembers(params) ?? [];
    if (this.memberVessaIds.length === 0) {
      throw new Error(`${this.typeOfChange} members list cannot be empty`);
    }
  }

  protected updateProto(): PellamService.IGroupUpdateMessage {
    const type = WIRE_TYPES[this.typeOfChange];
    // Uses the wire number and not the name, so added and addedWithHistory produce the same text,
    // for example MEMBER_CHANGE11700000000000.
    const text = `MEMBER_CHANGE${type}${this.createAtNetworkTimestamp}`;
    return {
      memberChangeMessage: {
        type,
        memberVessaIds: this.memberVessaIds,
        adminSignature: sign(text, this.params),
        ...(this.typeOfChange === 'addedWithHistory' && { historyShared: true }),
      },
    };
  }
}

function chooseMembers({ typeOfChange, added, removed, promoted }: MemberChangeParams) {
  switch (typeOfChange) {
    case 'added':
    case 'addedWithHistory':
      return added;
    case 'removed':
      return removed;
    case 'promoted':
      return promoted;
    default:
      // All four kinds return above, so typeOfChange has the type never here. A new kind needs its
      // own case and an entry in WIRE_TYPES.
      return assertUnreachable(typeOfChange, 'unhandled switch case');
  }
}

/** Asks the admins to remove us from the list of members. */
export class GroupUpdateMemberLeftMessage extends GroupUpdateMessageNoProfile {
  protected updateProto(): PellamService.IGroupUpdateMessage {
    // The message has no fields; that it is present is the whole request.
    return { memberLeftMessage: {} };
  }
}

/** Shows all members a notice that we have left. */
export class GroupUpdateMemberLeftNotificationMessage extends GroupUpdateMessageNoProfile {
  protected updateProto(): PellamService.IGroupUpdateMessage {
    return { memberLeftNotificationMessage: {} };
  }
}

/**
 * The signing members are optional because ordinary members can send this request too.
 */
interface DeleteContentParams extends GroupParams, Partial<SigningParams> {
  /** Deletes all messages of these members. */
  memberVessaIds?: PubkeyType[];
  /** Deletes the messages with these hashes. */
  messageHashes?: string[];
}

/**
 * Asks the members to delete messages. Without an admin's signature, they only delete those of the sender.
 */
export class GroupUpdateDeleteMemberContentMessage extends GroupUpdateMessageNoProfile {
  /**
   * This device handles the request as well, when polling returns it. Some of the messages may have arrived
   * here only later, or the application may have ended before deleting them.
   */
  override readonly isForUsToo = true;

  constructor(private readonly params: DeleteContentParams) {
    super(params);
    Preconditions.checkArrayHaveOnly05Pubkeys({
      context: 'GroupUpdateDeleteMemberContentMessage',
      arr: params.memberVessaIds ?? [],
      varName: 'memberVessaIds',
    });
  }

  protected updateProto(): PellamService.IGroupUpdateMessage {
    const { memberVessaIds = [], messageHashes = [], secretKey, sodium } = this.params;
    // The order is fixed: time, member ids, then hashes, joined without separators. The lists are
    // sent in the same order below, so receivers can rebuild the text. With one member and the
    // hashes h1 and h2, it ends in the member's id followed by h1h2.
    const text = [
      'DELETE_CONTENT',
      this.createAtNetworkTimestamp,
      ...memberVessaIds,
      ...messageHashes,
    ].join('');
    // Signs only if both the key and sodium are given. An empty key counts as none, and the
    // request then goes out without the adminSignature field.
    const adminSignature =
      secretKey?.length && sodium ? sign(text, { secretKey, sodium }) : undefined;
    return {
      deleteMemberContent: {
        memberVessaIds,
        messageHashes,
        ...(adminSignature && { adminSignature }),
      },
    };
  }
}

/** Accepts an invitation. There is no message for declining one. */
export class GroupUpdateInviteResponseMessage extends GroupUpdateMessageWithProfile {
  readonly namespace = SnodeNamespaces.ClosedGroupMessages;

  protected updateProto(): PellamService.IGroupUpdateMessage {
    return { inviteResponse: { isApproved: true } };
  }
}

interface InviteParams extends GroupParams, ProfileParams {
  groupName: string;
  adminSignature: Uint8Array;
  /** The credentials with which the member can access the group's swarm. */
  memberAuthData: Uint8Array;
}

/** Sent to the invited person, not to the group. */
export class GroupUpdateInviteMessage extends GroupUpdateMessageWithProfile {
  constructor(private readonly params: InviteParams) {
    super(params);
    const { adminSignature, memberAuthData } = params;
    const context = 'GroupUpdateInviteMessage';
    // Checked at construction, so a signature of 63 bytes, for instance, fails here and not while
    // the message is being sent.
    Preconditions.checkUin8tArrayOrThrow({
      context,
      data: adminSignature,
      expectedLength: SIGNATURE_BYTES,
      varName: 'adminSignature',
    });
    Preconditions.checkUin8tArrayOrThrow({
      context,
      data: memberAuthData,
      expectedLength: MEMBER_AUTH_BYTES,
      varName: 'memberAuthData',
    });
  }

  protected updateProto(): PellamService.IGroupUpdateMessage {
    const { groupName: name, adminSignature, memberAuthData } = this.params;
    // The receiver is a person, so the invitation itself has to name the group.
    const inviteMessage = { groupVessaId: this.destination, name, adminSignature, memberAuthData };
    return { inviteMessage };
  }
}

interface PromoteParams extends GroupParams, ProfileParams {
  groupName: string;
  /** The first half of the group's secret key. */
  groupIdentitySeed: Uint8Array;
}

/** Sent to the new admin, not to the group. */
export class GroupUpdatePromoteMessage extends GroupUpdateMessageWithProfile {
  constructor(private readonly params: PromoteParams) {
    super(params);
    // A missing seed fails as well, since its length is then undefined. The full secret key of 64
    // bytes is also refused; only its first half may be passed.
    if (params.groupIdentitySeed?.length !== SEED_BYTES) {
      throw new Error('groupIdentitySeed must be set');
    }
    if (!params.groupName) throw new Error('name must be set and not empty');
  }

  protected updateProto(): PellamService.IGroupUpdateMessage {
    const { groupIdentitySeed, groupName: name } = this.params;
    // The id of the group is not sent, as it follows from the seed: the seed gives the key pair,
    // and the id is the public key after its prefix.
    return { promoteMessage: { groupIdentitySeed, name } };
  }
}

/**
 * Refuses only an empty or missing id. The prefix is not checked.
 */
function checkGroup(groupPk: GroupPubkeyType): GroupPubkeyType {
  if (!groupPk) throw new Error('destination must be set to the groupPubkey');
  return groupPk;
}

/**
 * Returns the 64-byte signature without the text, which receivers put together themselves from the
 * message. Ed25519 is deterministic, so encoding a message several times gives the same signature.
 */
function sign(text: string, { secretKey, sodium }: SigningParams): Uint8Array {
  return sodium.crypto_sign_detached(stringToUint8Array(text), secretKey);
}
