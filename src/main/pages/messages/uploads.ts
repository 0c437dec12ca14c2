// Puts the chunks of an upload together again, one upload at a time for each document.
import { MAX_UPLOAD_BYTES, SAVE_CHUNK_BYTES, type UploadChunk } from '#shared/payload.ts';

interface Upload {
  readonly id: string;
  readonly bytes: Uint8Array;
  received: number;
}

export class ByteUploads {
  readonly #uploads = new Map<string, Upload>();
  readonly #accepts: (docId: string) => boolean;

  /** `accepts` tells whether the document may send from the asking window: after a tab moved, its old window may not. */
  constructor(accepts: (docId: string) => boolean) {
    this.#accepts = accepts;
  }

  /** A chunk that is out of order, or wrong in itself, ends its upload; the next one at offset 0 starts over. */
  chunk(request: UploadChunk): void {
    this.#assertAccepted(request.docId);
    if (!isValidChunk(request)) {
      this.#uploads.delete(request.docId);
      throw new Error('Invalid save chunk.');
    }
    const { docId, upload: id, offset, total, chunk } = request;
    if (offset === 0) this.#uploads.set(docId, { id, bytes: new Uint8Array(total), received: 0 });
    const upload = this.#uploads.get(docId);
    const follows = upload?.id === id && upload.bytes.length === total && upload.received === offset;
    if (!follows || offset + chunk.length > total) {
      this.#uploads.delete(docId);
      throw uploadInterrupted();
    }
    upload.bytes.set(chunk, offset);
    upload.received += chunk.length;
  }

  /** The whole upload, which is then forgotten. */
  take(docId: string, id: string): Uint8Array {
    this.#assertAccepted(docId);
    const upload = this.#uploads.get(docId);
    this.#uploads.delete(docId);
    if (upload?.id !== id || upload.received !== upload.bytes.length) throw uploadInterrupted();
    return upload.bytes;
  }

  /** The document's tab closed, reloaded or moved, or its page is gone. */
  drop(docId: string): void {
    this.#uploads.delete(docId);
  }

  #assertAccepted(docId: unknown): void {
    if (typeof docId !== 'string' || !this.#accepts(docId))
      throw new Error('The document is no longer open in this window.');
  }
}

const uploadInterrupted = () => new Error('The upload was interrupted. Try again.');

function isValidChunk({ upload, offset, total, chunk }: UploadChunk): boolean {
  return (
    typeof upload === 'string' &&
    upload.length > 0 &&
    upload.length <= 128 &&
    Number.isSafeInteger(offset) &&
    Number.isSafeInteger(total) &&
    total >= 1 &&
    total <= MAX_UPLOAD_BYTES &&
    chunk instanceof Uint8Array &&
    chunk.length >= 1 &&
    chunk.length <= SAVE_CHUNK_BYTES
  );
}
