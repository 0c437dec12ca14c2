// The digests that Office names for passwords, by any of its spellings.
import { md5, sha1 } from '@noble/hashes/legacy.js';
import { sha256, sha384, sha512 } from '@noble/hashes/sha2.js';

const digests = { MD5: md5, SHA1: sha1, SHA256: sha256, SHA384: sha384, SHA512: sha512 };

/** The digest function that a name such as "SHA-512" or "sha512" stands for; nothing for one that isn't known. */
export function digestFor(algorithm: string) {
  const name = algorithm.toUpperCase().replaceAll('-', '');
  return Object.hasOwn(digests, name) ? digests[name as keyof typeof digests] : undefined;
}

/** Whether a stored hash of that algorithm can be checked. */
export function supportedHashAlgorithm(algorithm: string): boolean {
  return digestFor(algorithm) !== undefined;
}
