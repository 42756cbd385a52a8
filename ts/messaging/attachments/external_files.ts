import { attachmentFolder } from '../../data/attachment_folder';
import type { MessageAttributes } from '../../shared/message_records';

/** Deletes the files of a message that goes, and tells whether there were any. */
export async function deleteExternalMessageFiles({
  attachments,
  preview,
}: Pick<MessageAttributes, 'attachments' | 'preview'>): Promise<boolean> {
  const paths = [
    ...(attachments ?? []).flatMap(({ path, thumbnail, screenshot }) => [
      path,
      thumbnail?.path,
      screenshot?.path,
    ]),
    ...(preview ?? []).map(({ image }) => image?.path),
  ].filter(path => typeof path === 'string' && path !== '');
  await Promise.all(paths.map(path => attachmentFolder.deleteFile(path as string)));
  return paths.length > 0;
}
