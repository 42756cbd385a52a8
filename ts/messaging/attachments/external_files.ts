import { attachmentFolder } from '../../data/attachment_folder';
import type { AttachmentType } from '../../shared/attachment_records';
import type { MessageAttributes } from '../../shared/message_records';

/** Deletes the files of a message that is being removed. Returns false if it has none. */
export async function deleteExternalMessageFiles({
  attachments,
  preview,
}: Pick<MessageAttributes, 'attachments' | 'preview'>): Promise<boolean> {
  const images = (preview ?? []).flatMap(({ image }) => image ?? []);
  const paths = [...(attachments ?? []), ...images].flatMap(listPaths);
  await Promise.all(paths.map(path => attachmentFolder.deleteOnDisk(path)));
  return paths.length > 0;
}

/** Returns the paths of the stored files. Leaves out empty paths, which would refer to the whole folder. */
function listPaths({ path, thumbnail, screenshot }: AttachmentType): string[] {
  return [path, thumbnail?.path, screenshot?.path].flatMap(one => one || []);
}
