/** What the pane and the main panel of the statuses have in common. */
import { useSyncExternalStore } from 'react';
import { ToastUtils } from '../../shared/notices';

interface StatusUiState {
  /** whose statuses are played */
  open: string | null;
  compose: 'text' | 'photo' | null;
  photo: File | null;
  draft: Draft;
}

/** What a composer holds. It is still there when another section was shown meanwhile. */
interface Draft {
  /** of the status, or below the photo */
  text: string;
  /** how often each was changed */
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

/** Another composer begins empty. */
export function setUi(fields: Partial<Omit<StatusUiState, 'draft'>>): void {
  const changed = { ...state, ...fields };
  const isOther = changed.compose !== state.compose || changed.photo !== state.photo;
  setState(isOther ? { ...changed, draft: EMPTY_DRAFT } : changed);
}

export function changeDraft(fields: Partial<Draft>): void {
  setState({ ...state, draft: { ...state.draft, ...fields } });
}

/** Closes the composer once its status is posted, unless that has been done meanwhile. */
export async function share(post: () => Promise<boolean>, failure?: string): Promise<void> {
  if (state.draft.isPosting) return;
  changeDraft({ isPosting: true, hasFailed: false });
  const { compose, photo } = state;
  const isPosted = await post();
  const isOpen = state.compose === compose && state.photo === photo;
  const isSeen = isOpen && listeners.size > 0;
  // whoever has left the composer would take it for posted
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
