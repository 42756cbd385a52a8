/** The state that the list and the main panel of the statuses share. */
import { ToastUtils } from '../../shared/notices';
import { createSharedState } from '../../ui/shared_state';
import { finishBeforeClosing } from '../../util/unfinished_work';

interface StatusUiState {
  /** The author whose statuses are playing. */
  open: string | null;
  compose: 'text' | 'photo' | null;
  photo: File | null;
  draft: Draft;
}

/** The content of a composer. Kept while another section or a status is open. */
interface Draft {
  /** The text of the status, or the caption of the photo. */
  text: string;
  /**
   * How often the buttons for the font, the box and the background were clicked. Each click selects the next
   * choice.
   */
  font: number;
  box: number;
  background: number;
  isPosting: boolean;
  hasFailed: boolean;
}

const EMPTY_DRAFT: Draft = {
  text: '',
  font: 0,
  box: 0,
  background: 0,
  isPosting: false,
  hasFailed: false,
};

const ui = createSharedState<StatusUiState>({
  open: null,
  compose: null,
  photo: null,
  draft: EMPTY_DRAFT,
});
export const useStatusUi = ui.useValue;

/** Changes the given fields. Clears the draft if this opens or closes a composer, or changes the photo. */
export function setUi(fields: Partial<Omit<StatusUiState, 'draft'>>): void {
  const { compose, photo, draft } = ui.get();
  const changed = { ...ui.get(), ...fields };
  // A status covers the composer. Close the composer if it contains nothing to return to.
  if (changed.open && changed.compose === 'text' && !draft.text) changed.compose = null;
  const isOther = changed.compose !== compose || changed.photo !== photo;
  ui.set(isOther ? { ...changed, draft: EMPTY_DRAFT } : changed);
}

export function changeDraft(fields: Partial<Draft>): void {
  ui.set({ ...ui.get(), draft: { ...ui.get().draft, ...fields } });
}

/** Posts a status, then closes its composer if it is still open. */
export async function share(post: () => Promise<boolean>, failure?: string): Promise<void> {
  const { compose, photo, draft } = ui.get();
  if (draft.isPosting) return;
  changeDraft({ isPosting: true, hasFailed: false });
  const isPosted = await finishBeforeClosing(post());
  const now = ui.get();
  // If the user has closed the composer and opened it again, it has a new draft, which is not being posted.
  const isOpen = now.compose === compose && now.photo === photo && now.draft.isPosting;
  const isSeen = isOpen && !now.open && ui.isShown();
  // The composer is not visible, so it can't show the error.
  if (!isPosted && !isSeen && failure) ToastUtils.pushToastError('statusFailure', failure);
  if (!isOpen) return;
  if (isPosted) setUi({ compose: null, photo: null });
  else changeDraft({ isPosting: false, hasFailed: true });
}
