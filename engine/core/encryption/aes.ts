// AES without padding, from the platform's own cipher, which only knows chained blocks with padding.

const blockBytes = 16;
const noVector = new Uint8Array(blockBytes);

/** Decrypts chained blocks. Fails on data that is empty or no whole number of blocks. */
export async function decryptBlocks(key: Uint8Array, iv: Uint8Array, data: Uint8Array): Promise<Uint8Array> {
  if (data.length === 0 || data.length % blockBytes !== 0) throw new Error('The encrypted data is damaged.');
  const cipher = await importKey(key);
  // An encrypted block of nothing but padding, which the platform then takes off, keeps the data whole.
  const padding = await encrypt(cipher, data.subarray(-blockBytes), new Uint8Array());
  const padded = new Uint8Array(data.length + blockBytes);
  padded.set(data);
  padded.set(padding, data.length);
  return new Uint8Array(await crypto.subtle.decrypt({ name: 'AES-CBC', iv: iv.slice() }, cipher, padded));
}

/** Decrypts blocks that stand each for itself. */
export async function decryptSingleBlocks(key: Uint8Array, data: Uint8Array): Promise<Uint8Array> {
  const plain = await decryptBlocks(key, noVector, data);
  // Chaining has mixed each block with the encrypted one before it; the same again takes that back.
  for (let at = blockBytes; at < plain.length; at++) plain[at]! ^= data[at - blockBytes]!;
  return plain;
}

/** Encrypts whole blocks, chained from a vector; the key is imported once for many calls. */
export async function blockEncrypter(
  key: Uint8Array,
): Promise<(iv: Uint8Array, data: Uint8Array) => Promise<Uint8Array>> {
  const cipher = await importKey(key);
  return async (iv, data) => (await encrypt(cipher, iv, data)).subarray(0, data.length);
}

function importKey(key: Uint8Array): Promise<CryptoKey> {
  return crypto.subtle.importKey('raw', key.slice(), 'AES-CBC', false, ['encrypt', 'decrypt']);
}

async function encrypt(cipher: CryptoKey, iv: Uint8Array, data: Uint8Array): Promise<Uint8Array> {
  return new Uint8Array(
    await crypto.subtle.encrypt({ name: 'AES-CBC', iv: iv.slice() }, cipher, data.slice()),
  );
}
