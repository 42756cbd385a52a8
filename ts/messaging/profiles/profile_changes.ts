/**
 * Names and pictures that reach a conversation from outside, each in the form in which they came. A
 * person's profile is dated, and only a newer one counts; groups and communities have no dates.
 */
import difference from 'lodash/difference.js';
import { attachmentFolder } from '../../data/attachment_folder';
import type { ConversationAttributes } from '../../shared/conversation_records';
import { log } from '../../util/logger';
import { toHex } from '../../util/string';
import { Timestamp } from '../../util/timestamp';
import type { ConversationModel } from '../conversations/conversation';
import { privateSet } from '../model_friends';

export interface ProfileChangeReport {
  nameChanged: boolean;
  avatarChanged: boolean;
  avatarNeedsDownload: boolean;
}

interface BaseArgs {
  convo: ConversationModel;
  /** null leaves the name as it is */
  displayName: string | null;
}

interface DatedArgs extends BaseArgs {
  profileUpdatedAtSeconds: number;
}

interface AvatarPointer {
  avatarPointer: string;
  /** in hex or as bytes */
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

  /** Everything is decided before the first wait, so that two changes never mix. */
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

  /**
   * Two profiles without a date may follow each other. Our own comes from the configuration, which has
   * decided between two devices that have changed it in the same second.
   */
  private shouldApplyChange(): boolean {
    if (this.updatedAtSeconds === undefined || !this.convo.isPrivate()) return true;
    const known = this.convo.getProfileUpdatedSeconds();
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

/** Says that there is a newer profile without a picture, even where there was none before. */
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

/** The old picture stays until the new one is there. */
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

/** The profile has changed, whatever happens to its former files. */
async function deleteFiles(paths: string[]): Promise<void> {
  try {
    await Promise.all(paths.map(attachmentFolder.deleteOnDisk));
  } catch (error) {
    log.warn('a former profile picture was not deleted:', error);
  }
}

/** Whether anything changed. Empty and missing are the same. */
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
