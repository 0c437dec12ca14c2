// What a file looks like, where it has a picture.
import { useEffect, useState } from 'react';

/** `find` answers an address for an image; it is asked once for each path. */
export function FilePicture({
  path,
  alt = '',
  find,
}: {
  readonly path: string;
  readonly alt?: string;
  readonly find: (path: string) => Promise<string | null>;
}) {
  const [address, setAddress] = useState<string | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: who asks stays the same, in a new function each time
  useEffect(() => {
    void find(path).then(setAddress, () => setAddress(null));
  }, [path]);
  return address && <img src={address} alt={alt} />;
}
