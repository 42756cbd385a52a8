/*
 * Puts the staged file and a URL for it into the store's light box options, and clears them when
 * the box is closed.
 */
import { updateOutgoingLightBoxOptions } from '../../../../store/dialogs/slice';
import { dispatch } from '../../../../store/page_store';
import type { StagedAttachment } from '../../../../store/staged_attachments/slice';

/** Shows a staged file in full size. */
export function showStagedFile({ file, ...staged }: StagedAttachment): void {
  const url = staged.videoUrl ?? URL.createObjectURL(file);
  dispatch(
    updateOutgoingLightBoxOptions({
      attachment: { ...staged, width: 0, height: 0, pending: false },
      url,
      onClose() {
        // A `videoUrl` is used again at the next opening, so only a URL created here is revoked.
        if (url !== staged.videoUrl) URL.revokeObjectURL(url);
        dispatch(updateOutgoingLightBoxOptions(null));
      },
    }),
  );
}
