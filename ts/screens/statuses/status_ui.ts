/** The state that the list and the main panel of the statuses share. */
import { ToastUtils } from '../../shared/notices';
import { createSharedState } from '../../ui/shared_state';
import { finishBeforeClosing } from '../../util/unfinished_work';

type ComposerKind = 'text' | 'photo';

interface StatusUiState {
  /** The author whose statuses are playing. */
  open: string | null;
  /** The composer that is shown. The other one may have a draft, too. */
  compose: ComposerKind | null;
  photo: File | null;
  drafts: Record<ComposerKind, Draft>;
}

/** The content of a composer. Kept while another section, a status or the other composer is open. */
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
  drafts: { text: EMPTY_DRAFT, photo: EMPTY_DRAFT },
});

/** Also returns the draft of the composer that is shown. */
export function useStatusUi() {
  const state = ui.useValue();
  return { ...state, draft: state.drafts[state.compose ?? 'text'] };
}

export function setUi(fields: Partial<Pick<StatusUiState, 'open' | 'compose' | 'photo'>>): void {
  const { photo, drafts } = ui.get();
  ui.set({ ...ui.get(), ...fields });
  if (fields.photo && fields.photo !== photo) changeDraft(EMPTY_DRAFT, 'photo');
  // A status covers the composer. Close the composer if it contains nothing to return to.
  if (fields.open && !drafts.text.text) closeComposer('text');
}

/** Removes the composer's draft. If the composer was shown, returns to the other one if that has a draft. */
export function closeComposer(kind: ComposerKind): void {
  changeDraft(EMPTY_DRAFT, kind);
  const { compose, photo, drafts } = ui.get();
  const keptPhoto = kind === 'photo' ? null : photo;
  const other = keptPhoto ? 'photo' : drafts.text.text ? 'text' : null;
  ui.set({ ...ui.get(), photo: keptPhoto, compose: compose === kind ? other : compose });
}

export function changeDraft(fields: Partial<Draft>, kind = ui.get().compose ?? 'text'): void {
  const { drafts } = ui.get();
  ui.set({ ...ui.get(), drafts: { ...drafts, [kind]: { ...drafts[kind], ...fields } } });
}

/** Posts the status of the shown composer, then closes this composer if it is still open. */
export async function share(post: () => Promise<boolean>, failure?: string): Promise<void> {
  const { compose, photo, drafts } = ui.get();
  if (!compose || drafts[compose].isPosting) return;
  changeDraft({ isPosting: true, hasFailed: false });
  const isPosted = await finishBeforeClosing(post());
  const now = ui.get();
  // If the user has closed the composer and opened it again, it has a new draft, which is not being posted.
  const isOpen = now.drafts[compose].isPosting && (compose === 'text' || now.photo === photo);
  const isSeen = isOpen && now.compose === compose && !now.open && ui.isShown();
  // The composer is not visible, so it can't show the error.
  if (!isPosted && !isSeen && failure) ToastUtils.pushToastError('statusFailure', failure);
  if (!isOpen) return;
  if (isPosted) closeComposer(compose);
  else changeDraft({ isPosting: false, hasFailed: true }, compose);
}
