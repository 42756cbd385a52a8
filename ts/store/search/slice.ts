import { createSlice } from '@reduxjs/toolkit';
import type { StoredMessage } from '../../shared/sql_operations';

export type SearchType = 'global' | 'create-group' | 'invite-contact-to' | 'manage-group-members';

/** Without its snippet until that is loaded. */
export type MessageResultProps = StoredMessage & { snippet: string | null };

export interface SearchState {
  searchType: SearchType | null;
  /** as typed */
  query: string;
  searchResultContactsAndGroups: string[];
  searchResultMessages: MessageResultProps[];
  requestedSnippetIds: string[];
}

export const initialSearchState: SearchState = {
  searchType: null,
  query: '',
  searchResultContactsAndGroups: [],
  searchResultMessages: [],
  requestedSnippetIds: [],
};

export const searchSlice = createSlice({
  name: 'searchSlice',
  initialState: initialSearchState,
  reducers: {},
});
