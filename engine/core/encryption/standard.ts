// The first encryption of packages, which is read but no longer written: the password itself gives the key.
import { sha1 } from '@noble/hashes/legacy.js';
import { concatBytes } from '@noble/hashes/utils.js';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { iteratedPasswordHashAsync } from '#core/password-hash/iterated.ts';
import { decryptSingleBlocks } from './aes.ts';
import { damagedEncryption, IncorrectPasswordError, olderEncryption } from './errors.ts';
import { statedLength } from './package-stream.ts';

export interface StandardEncryption {
  readonly keyBits: number;
  readonly salt: Uint8Array;
  readonly encryptedVerifier: Uint8Array;
  readonly encryptedVerifierHash: Uint8Array;
}

const usesCryptoApi = 0x04;
const usesAes = 0x20;
const isExternal = 0x10;
/**
 * An id that is missing from this table gives undefined, which the parser reports as an older
 * encryption. Id 0 is accepted and read as 128 bits.
 */
const keyBitsOf: Readonly<Record<number, number>> = { 0: 128, 26126: 128, 26127: 192, 26128: 256 };
const sha1Id = 0x8004;
/**
 * The verifier's parts add up to this: 4 bytes of salt size, 16 of salt, 16 of encrypted verifier,
 * 4 of hash size and 32 of encrypted hash.
 */
const verifierBytes = 72;
const rounds = 50_000;

/** Reads the header of an encrypted package in its binary form. */
function parseStandardInfo(info: Uint8Array): StandardEncryption {
  const view = new DataView(info.buffer, info.byteOffset, info.byteLength);
  // The flags and the header's size end at byte 12, so a shorter input would make the reads below
  // throw a RangeError.
  if (info.length < 12) throw damagedEncryption();
  const flags = view.getUint32(4, true);
  // Both required bits must be set and the external one clear: 0x24 passes, 0x34 and 0x04 do not.
  if ((flags & (usesCryptoApi | usesAes | isExternal)) !== (usesCryptoApi | usesAes)) throw olderEncryption();
  const headerSize = view.getUint32(8, true);
  const verifier = 12 + headerSize;
  // The fields read below end at byte 32 of the header, which itself starts at byte 12. With the
  // smallest header the verifier starts at 44, so the input needs at least 116 bytes.
  if (headerSize < 32 || verifier + verifierBytes > info.length) throw damagedEncryption();
  const keyBits = keyBitsOf[view.getUint32(20, true)];
  const hashId = view.getUint32(24, true);
  if (keyBits === undefined || (hashId !== 0 && hashId !== sha1Id)) throw olderEncryption();
  const statedBits = view.getUint32(28, true);
  const sound =
    (statedBits === 0 || statedBits === keyBits) &&
    view.getUint32(verifier, true) === 16 &&
    view.getUint32(verifier + 36, true) === 20;
  if (!sound) throw damagedEncryption();
  return {
    keyBits,
    salt: info.slice(verifier + 4, verifier + 20),
    encryptedVerifier: info.slice(verifier + 20, verifier + 36),
    encryptedVerifierHash: info.slice(verifier + 40, verifier + verifierBytes),
  };
}

/** The key that a password gives. */
export async function standardKey(
  { salt, keyBits }: StandardEncryption,
  password: string,
): Promise<Uint8Array> {
  const hash = await iteratedPasswordHashAsync(password, salt, rounds, 'SHA-1', 'iterator-first');
  const last = sha1(concatBytes(hash, new Uint8Array(4)));
  const mixed = (filler: number) => {
    const buffer = new Uint8Array(64).fill(filler);
    // Only the first 20 bytes are mixed with the digest; the other 44 keep the filler.
    last.forEach((byte, index) => {
      buffer[index]! ^= byte;
    });
    return sha1(buffer);
  };
  // One digest has 20 bytes, too few for the 24 or 32 of the longer keys, so two are joined. A
  // 128-bit key takes 16 bytes, all from the first.
  return concatBytes(mixed(0x36), mixed(0x5c)).slice(0, keyBits / 8);
}

/** The plain package. Fails with `IncorrectPasswordError`. */
export async function decryptStandard(
  info: Uint8Array,
  stream: Uint8Array,
  password: string,
): Promise<Uint8Array> {
  const encryption = parseStandardInfo(info);
  const key = await standardKey(encryption, password);
  const verifier = await decryptSingleBlocks(key, encryption.encryptedVerifier);
  const hash = await decryptSingleBlocks(key, encryption.encryptedVerifierHash);
  // The decrypted hash has 32 bytes because it fills whole blocks; only the first 20 are the
  // digest. Checking before the package is touched lets a wrong password be told apart from
  // damaged content.
  if (!sameBytes(sha1(verifier), hash.subarray(0, 20))) throw new IncorrectPasswordError();
  const length = statedLength(stream);
  if (length === 0) return new Uint8Array();
  const blocks = Math.ceil(length / 16) * 16;
  // The stated length was checked without the padding of the last block. A length of 17 needs 32
  // encrypted bytes, so the stream must have at least 40.
  if (8 + blocks > stream.length) throw damagedEncryption();
  return (await decryptSingleBlocks(key, stream.subarray(8, 8 + blocks))).subarray(0, length);
}
