import { useState } from 'react';
import { useEncryptedFileFetch } from './use_encrypted_file_fetch';

/** A stored picture for the page to show. Without a path there is nothing to wait for yet. */
export function usePicture(path: string, contentType: string) {
  const { urlToLoad } = useEncryptedFileFetch(path, contentType, false);
  const [brokenUrl, setBrokenUrl] = useState<string>();
  const isUnreadable = Boolean(path) && urlToLoad === '';
  const isBroken = isUnreadable || (Boolean(urlToLoad) && urlToLoad === brokenUrl);
  return {
    url: isBroken ? undefined : urlToLoad || undefined,
    /** its file cannot be read, or holds no picture */
    isBroken,
    onError: () => setBrokenUrl(urlToLoad),
  };
}
