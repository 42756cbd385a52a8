/**
 * Changes of the name or picture of a conversation, with a class for each kind of change. Profiles of people
 * have a date, and only newer ones are applied. Profiles of groups and communities have none.
 */
import difference from 'lodash/difference.js';
import { attachmentFolder } from '../../data/attachment_folder';
import type { ConversationAttributes } from '../../shared/conversation_records';
import { log } from '../../util/logger';
import { toHex } from '../../util/string';
import { Timestamp } from '../../util/timestamp';
import type { ConversationModel } from '../conversations/conversation';
import { privateSet } from '../model_friends';

interface ProfileChangeReport {
  nameChanged: boolean;
  avatarChanged: boolean;
  avatarNeedsDownload: boolean;
}

interface BaseArgs {
  convo: ConversationModel;
  /** Null leaves the name as it is. */
  displayName: string | null;
}

interface DatedArgs extends BaseArgs {
  profileUpdatedAtSeconds: number;
}

interface AvatarPointer {
  avatarPointer: string;
  /** In hex or as bytes. */
  profileKey: string | Uint8Array;
}

interface DownloadedAvatar extends AvatarPointer {
  avatarPath: string;
  fallbackAvatarPath: string;
}

type AvatarReport = Omit<ProfileChangeReport, 'nameChanged'>;
const SAME_AVATAR: AvatarReport = { avatarChanged: false, avatarNeedsDownload: false };

export abstract class VessaProfileChanges {
  readonly convo: ConversationModel;
  protected readonly displayName: string | null;
  private readonly updatedAtSeconds: number | undefined;

  constructor({ convo, displayName }: BaseArgs, profileUpdatedAtSeconds?: number) {
    this.convo = convo;
    this.displayName = displayName;
    this.updatedAtSeconds =
      profileUpdatedAtSeconds === undefined
        ? undefined
        : new Timestamp({ value: profileUpdatedAtSeconds }).seconds();
  }

  getConvoId(): string {
    return this.convo.id;
  }

  getDisplayName(): string | null {
    return this.displayName;
  }

  /**
   * Applies and saves the change unless it is outdated. Changes the model before the first `await`, so that
   * two changes never mix.
   */
  async applyChangesIfNeeded(): Promise<ProfileChangeReport> {
    if (!this.shouldApplyChange()) return { nameChanged: false, ...SAME_AVATAR };
    const formerFiles = getAvatarFiles(this.convo);
    const report = { nameChanged: this.applyNameChange(), ...this.applyAvatarChange() };
    if (report.nameChanged || report.avatarChanged || report.avatarNeedsDownload) {
      if (this.updatedAtSeconds !== undefined) {
        this.convo[privateSet]({ profileUpdatedSeconds: this.updatedAtSeconds });
      }
      await this.convo.commit();
      await deleteFiles(difference(formerFiles, getAvatarFiles(this.convo)));
    }
    return report;
  }

  protected applyAvatarChange(): AvatarReport {
    return SAME_AVATAR;
  }

  /** Returns true if the new profile is newer than the stored one, or if neither has a date. */
  private shouldApplyChange(): boolean {
    if (this.updatedAtSeconds === undefined || !this.convo.isPrivate()) return true;
    const known = this.convo.getProfileUpdatedSeconds();
    // Two of our devices may change our own profile in the same second. Our configuration has decided which
    // change counts, so apply that one.
    const isSameAgeTaken = known === 0 || this.convo.isMe();
    return known < this.updatedAtSeconds || (known === this.updatedAtSeconds && isSameAgeTaken);
  }

  private applyNameChange(): boolean {
    const { convo, displayName } = this;
    if (!displayName || displayName === convo.getRealVessaUsername()) return false;
    convo[privateSet]({ displayNameInProfile: displayName });
    return true;
  }
}

export class VessaDisplayNameOnlyPrivate extends VessaProfileChanges {
  constructor(args: DatedArgs) {
    super(args, args.profileUpdatedAtSeconds);
    requirePrivate(this.convo, 'VessaDisplayNameOnlyPrivate');
  }
}

/** Removes the picture. Reports a change even if there was no picture, so that the new date is saved. */
export class VessaProfileResetAvatarPrivate extends VessaProfileChanges {
  constructor(args: DatedArgs) {
    super(args, args.profileUpdatedAtSeconds);
    requirePrivate(this.convo, 'VessaProfileResetAvatarPrivate');
  }

  protected override applyAvatarChange(): AvatarReport {
    return applyResetAvatarChanges(this.convo);
  }
}

export class VessaProfileResetAvatarGroupCommunity extends VessaProfileChanges {
  constructor(args: BaseArgs) {
    super(args);
    if (!this.convo.isClosedGroupV2() && !this.convo.isOpenGroupV2()) {
      throw new Error(
        'VessaProfileResetAvatarGroupCommunity: expected a group v2 conversations or a community',
      );
    }
  }

  protected override applyAvatarChange(): AvatarReport {
    return applyResetAvatarChanges(this.convo);
  }
}

export class VessaProfileSetAvatarBeforeDownloadPrivate extends VessaProfileChanges {
  constructor(private readonly args: DatedArgs & AvatarPointer) {
    super(args, args.profileUpdatedAtSeconds);
    requirePrivate(this.convo, 'VessaProfileSetAvatarBeforeDownloadPrivate');
  }

  protected override applyAvatarChange(): AvatarReport {
    return applySetAvatarBeforeDownloadChanges(this.convo, this.args);
  }
}

export class VessaProfileSetAvatarBeforeDownloadGroup extends VessaProfileChanges {
  constructor(private readonly args: BaseArgs & AvatarPointer) {
    super(args);
    if (!this.convo.isClosedGroupV2()) {
      throw new Error(
        'VessaProfileSetAvatarBeforeDownloadGroup: expected a group v2 conversations',
      );
    }
  }

  protected override applyAvatarChange(): AvatarReport {
    return applySetAvatarBeforeDownloadChanges(this.convo, this.args);
  }
}

export class VessaProfileSetAvatarDownloadedAny extends VessaProfileChanges {
  constructor(private readonly args: BaseArgs & DownloadedAvatar) {
    super(args);
  }

  protected override applyAvatarChange(): AvatarReport {
    const { avatarPath, fallbackAvatarPath, avatarPointer, profileKey } = this.args;
    return {
      avatarChanged: writeAvatar(this.convo, {
        avatarInProfile: avatarPath,
        fallbackAvatarInProfile: fallbackAvatarPath,
        avatarPointer,
        profileKey: toKeyHex(profileKey),
      }),
      avatarNeedsDownload: false,
    };
  }
}

function requirePrivate(convo: ConversationModel, className: string): void {
  if (!convo.isPrivate()) throw new Error(`${className}: expected a private conversations`);
}

function applyResetAvatarChanges(convo: ConversationModel): AvatarReport {
  writeAvatar(convo, {
    avatarInProfile: undefined,
    fallbackAvatarInProfile: undefined,
    avatarPointer: undefined,
    profileKey: undefined,
  });
  return { avatarChanged: true, avatarNeedsDownload: false };
}

/** Stores where to download the new picture. The old one is shown until the new one has been downloaded. */
function applySetAvatarBeforeDownloadChanges(
  convo: ConversationModel,
  avatar: AvatarPointer,
): AvatarReport {
  const { avatarPointer } = avatar;
  const profileKey = toKeyHex(avatar.profileKey);
  const avatarChanged = writeAvatar(convo, { avatarPointer, profileKey });
  return {
    avatarChanged,
    avatarNeedsDownload: avatarChanged && Boolean(avatarPointer || profileKey),
  };
}

type AvatarFields = Partial<
  Pick<
    ConversationAttributes,
    'avatarInProfile' | 'fallbackAvatarInProfile' | 'avatarPointer' | 'profileKey'
  >
>;

function getAvatarFiles(convo: ConversationModel): string[] {
  const paths = [convo.getAvatarInProfilePath(), convo.getFallbackAvatarInProfilePath()];
  return [...new Set(paths)].filter(path => path !== undefined);
}

/** Deletes the files of the old picture. Never throws, since the profile has been changed already. */
async function deleteFiles(paths: string[]): Promise<void> {
  try {
    await Promise.all(paths.map(attachmentFolder.deleteOnDisk));
  } catch (error) {
    log.warn('deleting an old profile picture failed:', error);
  }
}

/**
 * Writes the fields to the conversation. Returns false if none of them has changed. Empty and missing values
 * count as equal.
 */
function writeAvatar(convo: ConversationModel, fields: AvatarFields): boolean {
  const differs = Object.entries(fields).some(
    ([field, value]) =>
      (convo.get(field as keyof AvatarFields) || undefined) !== (value || undefined),
  );
  if (differs) convo[privateSet](fields);
  return differs;
}

function toKeyHex(key: string | Uint8Array): string {
  return typeof key === 'string' ? key : toHex(key);
}
