// Starts a thread for one comparison, and ends it with its answer or when the person stops it.
import type { CompareOptions } from '#docx/compare/plan-changes.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { startThread } from '#main/threads/thread-file.ts';
import { UserFacingError } from '#types/errors.ts';

export interface ComparisonRequest {
  readonly original: Uint8Array;
  readonly revised: Uint8Array;
  readonly track: TrackingStamp;
  /** Changes that the documents hold stay, with the names of those who made them. */
  readonly combines: boolean;
  readonly options: CompareOptions;
}

export type ComparisonReply =
  | { readonly share: number }
  /** Null where both documents say the same. */
  | { readonly result: Uint8Array | null }
  /** Why it can't be done, for the person. */
  | { readonly refused: string };

/** Fails with the signal's reason once that was raised. */
export async function compareOnThread(
  request: ComparisonRequest,
  progress: (share: number) => void,
  signal: AbortSignal,
): Promise<Uint8Array | null> {
  signal.throwIfAborted();
  const worker = startThread(new URL('./comparison.thread.ts', import.meta.url));
  try {
    return await new Promise((answered, fail) => {
      worker.on('message', (reply: ComparisonReply) => {
        if ('share' in reply) progress(reply.share);
        else if ('result' in reply) answered(reply.result);
        else fail(new UserFacingError(reply.refused));
      });
      worker.once('error', fail);
      worker.once('exit', code => fail(new Error(`The comparison stopped (${code}).`)));
      signal.addEventListener('abort', () => fail(signal.reason), { once: true });
      worker.postMessage(request);
    });
  } finally {
    void worker.terminate();
  }
}
