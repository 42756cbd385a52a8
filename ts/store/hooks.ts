/** The hooks of react-redux with the types of our store. */
import { useDispatch, useSelector } from 'react-redux';
import type { InboxDispatch, InboxState } from './store';

export const useAppDispatch = useDispatch.withTypes<InboxDispatch>();
export const useAppSelector = useSelector.withTypes<InboxState>();
