import { useState } from 'react';
import { useEncryptedFileFetch } from './use_encrypted_file_fetch';

/**
 * Returns the URL of a stored picture. It is undefined while loading, without a path, and for a broken file.
 */
export function usePicture(path: string, contentType: string) {
  const { urlToLoad } = useEncryptedFileFetch(path, contentType, false);
  const [brokenUrl, setBrokenUrl] = useState<string>();
  const isUnreadable = Boolean(path) && urlToLoad === '';
  const isBroken = isUnreadable || (Boolean(urlToLoad) && urlToLoad === brokenUrl);
  return {
    url: isBroken ? undefined : urlToLoad || undefined,
    /** True if the file can't be read or is not a picture. */
    isBroken,
    onError: () => setBrokenUrl(urlToLoad),
  };
}
