/*
 * Combines the base functions of the `ContactsConfig` object with methods that are forwarded to it
 * by name.
 */
import { forward } from './forward';
import { createUserBaseActionsFor } from './user_generic';

export const ContactsWrapperActions = {
  ...createUserBaseActionsFor('ContactsConfig'),
  ...forward(
    'ContactsConfig',
    'get',
    'getTimes',
    'getDeletions',
    'getDeleted',
    'getAll',
    'set',
    'restore',
    'erase',
  ),
};
