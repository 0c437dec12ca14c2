// Questions of pages whose larger values went ahead, since one message can't hold them.
import { type CarriedQuestion, isCarriedQuestion, type UploadChunk } from '#shared/payload.ts';
import type { WindowId } from '#shell/shell.ts';
import { restoreValues } from './staged-values.ts';
import { ByteUploads } from './uploads.ts';

export class CarriedQuestions {
  readonly #uploads = new ByteUploads(() => true);
  /** By window, the uploads that have begun. */
  readonly #begun = new Map<WindowId, Set<string>>();

  /** Several at once may be on their way from one page. */
  chunk(window: WindowId, chunk: Omit<UploadChunk, 'docId'>): void {
    const begun = this.#begun.get(window) ?? new Set();
    this.#begun.set(window, begun.add(chunk.upload));
    this.#uploads.chunk({ ...chunk, docId: keyOf(window, chunk.upload) });
  }

  /** The question as the page meant it. Fails when what went ahead of it isn't there. */
  whole<Question>(window: WindowId, question: Question): Question {
    if (!isCarriedQuestion(question)) return question;
    const { upload, values, shell } = question as CarriedQuestion;
    this.#begun.get(window)?.delete(upload);
    restoreValues(shell, values, this.#uploads.take(keyOf(window, upload), upload));
    return shell[0] as Question;
  }

  /** The window's page is gone, and with it what it hadn't sent to the end. */
  pageLeft(window: WindowId): void {
    for (const upload of this.#begun.get(window) ?? []) this.#uploads.drop(keyOf(window, upload));
    this.#begun.delete(window);
  }
}

const keyOf = (window: WindowId, upload: string) => `${window} ${upload}`;
