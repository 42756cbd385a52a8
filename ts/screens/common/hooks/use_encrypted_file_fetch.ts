import { useEffect, useState } from 'react';
import { DecryptedAttachmentsManager } from '../../../messaging/attachments/decrypted_attachments_manager';

/**
 * Returns a URL with which the page can show an encrypted file. The URL is undefined while the file is being
 * decrypted, and empty if that fails.
 */
export function useEncryptedFileFetch(path: string, contentType: string, isAvatar: boolean) {
  const known = path ? DecryptedAttachmentsManager.getAlreadyDecryptedMediaUrl(path) : '';
  const [found, setFound] = useState({ path: '', url: '' });
  useEffect(() => {
    if (known !== null) return;
    let isWanted = true;
    const keep = (url: string) => isWanted && setFound({ path, url: url === path ? '' : url });
    DecryptedAttachmentsManager.getDecryptedMediaUrl(path, contentType, isAvatar).then(keep, () =>
      keep(''),
    );
    return () => {
      isWanted = false;
    };
  }, [path, known, contentType, isAvatar]);
  const urlToLoad = known ?? (found.path === path ? found.url : undefined);
  return { urlToLoad, loading: urlToLoad === undefined };
}
