/** React's hooks for the store, with its types. */
import { useDispatch, useSelector } from 'react-redux';
import type { InboxDispatch, InboxState } from './store';

export const useAppDispatch = useDispatch.withTypes<InboxDispatch>();
export const useAppSelector = useSelector.withTypes<InboxState>();
