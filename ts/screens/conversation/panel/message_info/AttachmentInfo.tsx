/*
 * Lists the technical details of one attachment as rows of label and value. A detail that is
 * missing is shown with the same "not available" text, so the rows keep their places while the
 * user moves between files. The file ID and the development rows are derived from the remote URL.
 */
import { tr } from '../../../../localization/locale_tools';
import { extractDetailsFromUrlFragment } from '../../../../shared/url';
import { isDevProd } from '../../../../util/env_vars';
import type { DetailedAttachment } from './details';
import { ErrorWithInfo, LabelWithInfo } from './LabelWithInfo';
import styles from './message_info.module.css';

export function AttachmentInfo({ attachment }: { attachment: DetailedAttachment }) {
  const { contentType, fileSize, width, height, duration, error, remoteUrl } = attachment;
  const none = tr('attachmentsNa');
  // The URL constructor throws on text it can't parse, so canParse must come first. Without a
  // valid URL, the rows that depend on it fall back to their defaults.
  const url = remoteUrl?.startsWith('http') && URL.canParse(remoteUrl) ? new URL(remoteUrl) : null;
  // The file ID is the last segment of the path: "/file/42" gives "42". A path that ends in a
  // slash gives an empty segment, which also falls back. The resolution needs both sides: 1200 and
  // 900 give "1200x900", while a width alone gives the fallback. An empty remoteUrl adds the error
  // row, but an undefined one does not.
  return (
    <div className={styles.rows}>
      <LabelWithInfo
        label={tr('attachmentsFileId')}
        info={url?.pathname.split('/').at(-1) || none}
      />
      <div className={styles.pairs}>
        <LabelWithInfo label={tr('attachmentsFileType')} info={contentType || none} />
        <LabelWithInfo label={tr('attachmentsFileSize')} info={fileSize || none} />
        <LabelWithInfo
          label={tr('attachmentsResolution')}
          info={width && height ? `${width}x${height}` : none}
        />
        <LabelWithInfo label={tr('attachmentsDuration')} info={duration || none} />
        {(error || remoteUrl === '') && (
          <ErrorWithInfo
            label={`${tr('attachment')} ${tr('theError')}:`}
            info={tr('errorUnknown')}
          />
        )}
        {isDevProd() && (
          <>
            <LabelWithInfo
              label="Uses Deterministic Encryption"
              info={
                url && extractDetailsFromUrlFragment(url).deterministicEncryption ? 'Yes' : 'No'
              }
            />
            <LabelWithInfo label="Fs host" info={url?.hostname || none} />
          </>
        )}
      </div>
    </div>
  );
}
