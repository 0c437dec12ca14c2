// How one key of an encrypted package is used, as its encryption header describes it.
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import { supportedHashAlgorithm } from '#core/password-hash/digests.ts';
import { attr, type XmlNode } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { damagedEncryption } from './errors.ts';

/** AES in chained blocks, with the salt and the digest that its vectors and keys are derived with. */
export interface KeyData {
  readonly salt: Uint8Array;
  readonly keyBits: number;
  readonly hashSize: number;
  readonly hashAlgorithm: string;
}

/** The key data that an element's attributes describe. Fails for other ciphers and for values out of range. */
export function keyDataOf(node: XmlNode): KeyData {
  const [cipher, chaining] = [attr(node, 'cipherAlgorithm'), attr(node, 'cipherChaining')];
  if (cipher !== 'AES' || chaining !== 'ChainingModeCBC') {
    throw new UserFacingError(
      tr("This file is encrypted with {cipher} {chaining}, which kestro can't open.", { cipher, chaining }),
    );
  }
  const keyData: KeyData = {
    salt: bytesOf(node, 'saltValue'),
    keyBits: Number(attr(node, 'keyBits')),
    hashSize: Number(attr(node, 'hashSize')),
    hashAlgorithm: attr(node, 'hashAlgorithm', 'SHA512'),
  };
  const { salt, keyBits, hashSize } = keyData;
  const sound =
    salt.length > 0 &&
    salt.length <= 65_536 &&
    [128, 192, 256].includes(keyBits) &&
    Number(attr(node, 'blockSize')) === 16 &&
    Number.isInteger(hashSize) &&
    hashSize >= 20 &&
    hashSize <= 64 &&
    supportedHashAlgorithm(keyData.hashAlgorithm);
  if (!sound) throw damagedEncryption();
  return keyData;
}

/** The bytes of an attribute in Base64; none when it is missing. */
export function bytesOf(node: XmlNode, name: string): Uint8Array {
  try {
    return fromBase64(attr(node, name));
  } catch {
    throw damagedEncryption();
  }
}

/** The attributes that describe key data, as they are written. */
export function cipherAttributes({ salt, keyBits, hashSize, hashAlgorithm }: KeyData): string {
  return `saltSize="${salt.length}" blockSize="16" keyBits="${keyBits}" hashSize="${hashSize}" cipherAlgorithm="AES" cipherChaining="ChainingModeCBC" hashAlgorithm="${hashAlgorithm}" saltValue="${toBase64(salt)}"`;
}
