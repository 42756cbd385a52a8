import { useEffect, useState } from 'react';

/** Returns an object URL for data in memory, and revokes it when the component no longer needs it. */
export function useObjectUrl(content: Blob | Uint8Array | undefined, type?: string) {
  const [url, setUrl] = useState<string>();
  useEffect(() => {
    if (!content) return undefined;
    const blob =
      content instanceof Blob ? content : new Blob([content as Uint8Array<ArrayBuffer>], { type });
    const created = URL.createObjectURL(blob);
    setUrl(created);
    return () => {
      URL.revokeObjectURL(created);
      setUrl(undefined);
    };
  }, [content, type]);
  return url;
}
