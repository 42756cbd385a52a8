import type { Contact } from '../../../../zuvodizu/zuvodizu_util_nodejs';

/** The contacts of our configuration, by account id. Only `VessaUtilContact` changes them. */
export const cachedContacts = new Map<string, Contact>();

export function getContactCached(id: string): Contact | undefined {
  return cachedContacts.get(id);
}
