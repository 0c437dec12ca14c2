// The present encryption of packages: a random key encrypts the package, and the password encrypts the key.
import { concatBytes } from '@noble/hashes/utils.js';
import { toBase64 } from '#core/bytes/base64.ts';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { digestFor } from '#core/password-hash/digests.ts';
import { iteratedPasswordHashAsync } from '#core/password-hash/iterated.ts';
import { descendants, type XmlNode } from '#core/xml/node.ts';
import { parseXml } from '#core/xml/parse.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { blockEncrypter, decryptBlocks } from './aes.ts';
import { damagedEncryption, IncorrectPasswordError } from './errors.ts';
import { bytesOf, cipherAttributes, type KeyData, keyDataOf } from './key-data.ts';
import { decryptPackage, derivedIv, encryptPackage } from './package-stream.ts';

/** The key that the password gives access to, and what shows that the password is right. */
export interface PasswordKey extends KeyData {
  /**
   * How often the password hash is repeated; it must be the same for opening as it was for
   * sealing, or another secret comes out.
   */
  readonly spinCount: number;
  /**
   * This and the next two are encrypted under three different keys, all derived from the one
   * password secret. The hash value is the digest of the hash input, which lets a password be
   * tested before the package key is used.
   */
  readonly encryptedVerifierHashInput: Uint8Array;
  readonly encryptedVerifierHashValue: Uint8Array;
  readonly encryptedKeyValue: Uint8Array;
}

export interface AgileEncryption {
  readonly keyData: KeyData;
  /**
   * Both are absent together when the header has no dataIntegrity element.
   */
  readonly hmacKey?: Uint8Array;
  readonly hmacValue?: Uint8Array;
  readonly password: PasswordKey;
}

/** More rounds than this are no protection but a trap. */
const mostRounds = 10_000_000;

/** Fixed names from which the keys for the parts of the password key are derived. */
const blockKeys = {
  verifierInput: Uint8Array.of(0xfe, 0xa7, 0xd2, 0x76, 0x3b, 0x4b, 0x9e, 0x79),
  verifierValue: Uint8Array.of(0xd7, 0xaa, 0x0f, 0x6d, 0x30, 0x61, 0x34, 0x4e),
  key: Uint8Array.of(0x14, 0x6e, 0x0b, 0xe7, 0xab, 0xac, 0xd0, 0xd6),
  hmacKey: Uint8Array.of(0x5f, 0xb2, 0xad, 0x01, 0x0c, 0xb9, 0xe1, 0xf6),
  hmacValue: Uint8Array.of(0xa0, 0x67, 0x7f, 0x02, 0xb2, 0x2c, 0x84, 0x33),
};

/** Reads the header of an encrypted package, version 4.4. */
function parseEncryptionInfo(info: Uint8Array): AgileEncryption {
  // The first eight bytes are the version and flags, as `encryptionInfoXml` writes them; the XML
  // starts after them. The caller has made sure that there are at least eight.
  const root = parseHeader(info.subarray(8));
  const [keyData] = descendants(root, 'keyData');
  // The first password key is taken. A header that has key encryptors of another sort lacks this
  // element and ends in the message below.
  const [encryptedKey] = descendants(root, 'encryptedKey');
  if (keyData === undefined || encryptedKey === undefined) {
    throw new UserFacingError(tr("This file is encrypted with a certificate, which kestro can't open."));
  }
  const [integrity] = descendants(root, 'dataIntegrity');
  return {
    keyData: keyDataOf(keyData),
    ...(integrity && {
      hmacKey: bytesOf(integrity, 'encryptedHmacKey'),
      hmacValue: bytesOf(integrity, 'encryptedHmacValue'),
    }),
    password: {
      ...keyDataOf(encryptedKey),
      spinCount: spinCountOf(encryptedKey),
      encryptedVerifierHashInput: bytesOf(encryptedKey, 'encryptedVerifierHashInput'),
      encryptedVerifierHashValue: bytesOf(encryptedKey, 'encryptedVerifierHashValue'),
      encryptedKeyValue: bytesOf(encryptedKey, 'encryptedKeyValue'),
    },
  };
}

function parseHeader(bytes: Uint8Array): XmlNode {
  try {
    return parseXml(bytes);
  } catch {
    throw damagedEncryption();
  }
}

function spinCountOf(node: XmlNode): number {
  const count = Number(node.attributes.spinCount);
  // A missing attribute becomes NaN and fails the integer test. The upper limit is tested before
  // any hashing starts, so a header that asks for 900000000 rounds is refused at once.
  if (!Number.isInteger(count) || count < 0 || count > mostRounds) throw damagedEncryption();
  return count;
}

/** The plain package. Fails with `IncorrectPasswordError`. */
export async function decryptAgile(
  info: Uint8Array,
  stream: Uint8Array,
  password: string,
): Promise<Uint8Array> {
  const { keyData, password: key } = parseEncryptionInfo(info);
  // The slow step, with all the rounds. It runs once, and the keys for the three parts are then
  // derived from its result with one digest each.
  const secret = await passwordSecret(key, password);
  const open = (name: Uint8Array, data: Uint8Array) =>
    decryptBlocks(derivedKey(key, secret, name), vector(key), data);
  const input = await open(blockKeys.verifierInput, key.encryptedVerifierHashInput);
  const value = await open(blockKeys.verifierValue, key.encryptedVerifierHashValue);
  const digest = digestFor(key.hashAlgorithm)!(input);
  // A wrong password doesn't make `decryptBlocks` throw, since that adds a padding block of its
  // own under the same key; it just yields other bytes, and this comparison tells. The value is
  // cut to the digest's length because it is stored in whole blocks: a digest of 20 bytes takes up
  // 32.
  if (!sameBytes(digest, value.subarray(0, digest.length))) throw new IncorrectPasswordError();
  const packageKey = await open(blockKeys.key, key.encryptedKeyValue);
  // The length comes from the package's own key data, not from the password key's. For 192 bits
  // the key is 24 bytes but is stored in 32, so the filling has to be cut off.
  return decryptPackage(keyData, packageKey.subarray(0, keyData.keyBits / 8), stream);
}

/** The header and the stream of a plain package under a password. */
export async function encryptAgile(
  bytes: Uint8Array,
  password: string,
): Promise<{ info: Uint8Array; stream: Uint8Array }> {
  const random = (length: number) => crypto.getRandomValues(new Uint8Array(length));
  // These must agree: SHA512 gives 64 bytes, and `integrity` is fixed to SHA-512 as well, so
  // another algorithm here needs a change there.
  const cipher = { keyBits: 256, hashSize: 64, hashAlgorithm: 'SHA512' };
  const keyData: KeyData = { ...cipher, salt: random(16) };
  const passwordData = { ...cipher, salt: random(16), spinCount: 100_000 };
  // The package key has the 32 bytes that 256 bits need. All three lengths are multiples of 16,
  // which matters because `blockEncrypter` cuts its result to the input's length and would lose
  // the end of a partial block.
  const [packageKey, verifier, hmacKey] = [random(32), random(16), random(64)];

  const secret = await passwordSecret(passwordData, password);
  // The counterpart of `open` in `decryptAgile`: the same derived key and the same vector for each
  // name, or the file couldn't be opened again.
  const seal = async (name: Uint8Array, data: Uint8Array) =>
    (await blockEncrypter(derivedKey(passwordData, secret, name)))(vector(passwordData), data);
  const digest = digestFor(cipher.hashAlgorithm)!;
  // The package is encrypted before the header is put together, since the HMAC is taken over the
  // encrypted stream and not over the plain bytes.
  const stream = await encryptPackage(keyData, packageKey, bytes);
  // The HMAC's key and value are encrypted with the package key itself, and their block names go
  // into the vectors. For the password's parts it is the other way round: the names go into the
  // keys, and the vector stays the same.
  const encrypt = await blockEncrypter(packageKey);
  const encryption: AgileEncryption = {
    keyData,
    hmacKey: await encrypt(derivedIv(keyData, blockKeys.hmacKey), hmacKey),
    hmacValue: await encrypt(derivedIv(keyData, blockKeys.hmacValue), await integrity(hmacKey, stream)),
    password: {
      ...passwordData,
      encryptedVerifierHashInput: await seal(blockKeys.verifierInput, verifier),
      encryptedVerifierHashValue: await seal(blockKeys.verifierValue, digest(verifier)),
      encryptedKeyValue: await seal(blockKeys.key, packageKey),
    },
  };
  return { info: encryptionInfoXml(encryption), stream };
}

/** What shows that the stream is whole, digested by the platform beside this thread. */
async function integrity(secret: Uint8Array, stream: Uint8Array): Promise<Uint8Array> {
  const key = await crypto.subtle.importKey('raw', secret.slice(), { name: 'HMAC', hash: 'SHA-512' }, false, [
    'sign',
  ]);
  return new Uint8Array(await crypto.subtle.sign('HMAC', key, stream as Uint8Array<ArrayBuffer>));
}

/**
 * Opening and sealing both get their secret here, so the order in which each round hashes its
 * input can't differ between them.
 */
function passwordSecret(
  key: KeyData & { readonly spinCount: number },
  password: string,
): Promise<Uint8Array> {
  return iteratedPasswordHashAsync(password, key.salt, key.spinCount, key.hashAlgorithm, 'iterator-first');
}

/** The key for one part of the password key: as long as keys are, filled up where the digest is shorter. */
function derivedKey({ hashAlgorithm, keyBits }: KeyData, secret: Uint8Array, name: Uint8Array): Uint8Array {
  // A digest shorter than the key leaves the end at 0x36: 20 bytes of SHA-1 for a 256-bit key are
  // followed by 12 such bytes. A longer one is cut, so SHA-512 gives its first 32 of 64.
  const key = new Uint8Array(keyBits / 8).fill(0x36);
  key.set(digestFor(hashAlgorithm)!(concatBytes(secret, name)).subarray(0, key.length));
  return key;
}

/** The password key's parts are mixed with its salt itself. */
function vector({ salt }: KeyData): Uint8Array {
  // A block's vector has 16 bytes, so a shorter salt is filled up and a longer one cut.
  const iv = new Uint8Array(16).fill(0x36);
  iv.set(salt.subarray(0, 16));
  return iv;
}

const encryptionNamespace = 'http://schemas.microsoft.com/office/2006/encryption';
const passwordNamespace = 'http://schemas.microsoft.com/office/2006/keyEncryptor/password';
const certificateNamespace = 'http://schemas.microsoft.com/office/2006/keyEncryptor/certificate';

/** The header's bytes: version 4.4, its flags, and the keys as XML. */
function encryptionInfoXml({ keyData, hmacKey, hmacValue, password }: AgileEncryption): Uint8Array {
  // Base64 has no character that XML would need escaped, so the values go into the attributes as
  // they are.
  const bytes = (name: string, value: Uint8Array | undefined) =>
    `${name}="${toBase64(value ?? new Uint8Array())}"`;
  const xml = [
    '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n',
    `<encryption xmlns="${encryptionNamespace}" xmlns:p="${passwordNamespace}" xmlns:c="${certificateNamespace}">`,
    `<keyData ${cipherAttributes(keyData)}/>`,
    `<dataIntegrity ${bytes('encryptedHmacKey', hmacKey)} ${bytes('encryptedHmacValue', hmacValue)}/>`,
    `<keyEncryptors><keyEncryptor uri="${passwordNamespace}">`,
    `<p:encryptedKey spinCount="${password.spinCount}" ${cipherAttributes(password)}`,
    ` ${bytes('encryptedVerifierHashInput', password.encryptedVerifierHashInput)}`,
    ` ${bytes('encryptedVerifierHashValue', password.encryptedVerifierHashValue)}`,
    ` ${bytes('encryptedKeyValue', password.encryptedKeyValue)}/>`,
    '</keyEncryptor></keyEncryptors></encryption>',
  ];
  // Read as little-endian 16-bit numbers, the first four bytes are 4 and 4, by which
  // `decryptPackageWithPassword` chooses `decryptAgile`. The other four are the flags.
  return concatBytes(Uint8Array.of(4, 0, 4, 0, 64, 0, 0, 0), new TextEncoder().encode(xml.join('')));
}
