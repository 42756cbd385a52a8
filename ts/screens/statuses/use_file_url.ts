import { useEffect, useState } from 'react';
import { readPhoto } from '../../messaging/statuses/photo_files';
import type { StatusRow } from '../../messaging/statuses/store';
import { log } from '../../util/logger';
import { useObjectUrl } from '../common/hooks/use_object_url';

/** Returns a URL for the photo of a status, or undefined until its file has been downloaded and read. */
export function useFileUrl({ author, ts, file, remote }: StatusRow): string | undefined {
  const [photo, setPhoto] = useState<Uint8Array>();
  useEffect(() => {
    if (!file) return undefined;
    let isWanted = true;
    readPhoto(author, ts).then(
      content => isWanted && setPhoto(content),
      error => log.warn('[dudizuz status] could not read a photo', error),
    );
    return () => {
      isWanted = false;
      setPhoto(undefined);
    };
  }, [author, ts, file]);
  return useObjectUrl(photo, remote?.contentType ?? 'image/jpeg');
}
