/** The state that the list and the main panel of the statuses share. */
import { useSyncExternalStore } from 'react';
import { ToastUtils } from '../../shared/notices';

interface StatusUiState {
  /** The author whose statuses are playing. */
  open: string | null;
  compose: 'text' | 'photo' | null;
  photo: File | null;
  draft: Draft;
}

/** The content of a composer. Kept while another section is open. */
interface Draft {
  /** The text of the status, or the caption of the photo. */
  text: string;
  /** How often the buttons for font, box and background were clicked. */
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

const listeners = new Set<() => void>();
let state: StatusUiState = { open: null, compose: null, photo: null, draft: EMPTY_DRAFT };

export const useStatusUi = (): StatusUiState => useSyncExternalStore(subscribe, () => state);

/** Clears the draft if the composer or the photo changes. */
export function setUi(fields: Partial<Omit<StatusUiState, 'draft'>>): void {
  const changed = { ...state, ...fields };
  const isOther = changed.compose !== state.compose || changed.photo !== state.photo;
  setState(isOther ? { ...changed, draft: EMPTY_DRAFT } : changed);
}

export function changeDraft(fields: Partial<Draft>): void {
  setState({ ...state, draft: { ...state.draft, ...fields } });
}

/** Posts a status, then closes its composer if it is still open. */
export async function share(post: () => Promise<boolean>, failure?: string): Promise<void> {
  if (state.draft.isPosting) return;
  changeDraft({ isPosting: true, hasFailed: false });
  const { compose, photo } = state;
  const isPosted = await post();
  const isOpen = state.compose === compose && state.photo === photo;
  const isSeen = isOpen && listeners.size > 0;
  // The composer is not visible, so it can't show the error.
  if (!isPosted && !isSeen && failure) ToastUtils.pushToastError('statusFailure', failure);
  if (!isOpen) return;
  if (isPosted) setUi({ compose: null, photo: null });
  else changeDraft({ isPosting: false, hasFailed: true });
}

function setState(changed: StatusUiState): void {
  state = changed;
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
