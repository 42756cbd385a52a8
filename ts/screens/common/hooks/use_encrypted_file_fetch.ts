import { useEffect, useState } from 'react';
import { DecryptedAttachmentsManager } from '../../../messaging/attachments/decrypted_attachments_manager';

/**
 * The address under which the page can show a file of ours. It is missing while the file is decrypted,
 * and empty when that fails.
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
