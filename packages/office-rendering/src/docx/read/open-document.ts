// Opens Word documents on the thread that shows them: in slices that leave it free, until done or cancelled.
import { OfficePackage } from '#core/package/office-package.ts';
import type { XmlReadOptions } from '#core/package/part-trees.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { mainDocumentPart } from './main-part.ts';
import { type ReadOptions, readDocx } from './read-docx.ts';
import { allSteps } from './reader-state.ts';

export interface OpenDocumentOptions extends XmlReadOptions, ReadOptions {
  /** Told as each stage starts: "Reading document structure", then "Parsing document". */
  readonly stage?: (name: string) => void;
  /** Gives the event loop its turn; the read goes on once it is done. */
  readonly yield: () => Promise<void>;
}

const SLICE_MS = 8;

/** The document's model. Fails with an `AbortError` at most one step after `signal` was raised. */
export async function parseDocxAsync(
  source: OfficePackage | Uint8Array,
  options: OpenDocumentOptions,
): Promise<WordDocumentModel> {
  const { signal, stage, budgetMs = SLICE_MS } = options;
  checkCancelled(signal);
  const pkg = source instanceof OfficePackage ? source : new OfficePackage(source);
  const part = mainDocumentPart(pkg);
  stage?.('Reading document structure');
  await pkg.xmlAsync(part, options);
  checkCancelled(signal);
  const steps = readDocx(pkg, part, options);
  let since = performance.now();
  stage?.('Parsing document');
  try {
    for (;;) {
      checkCancelled(signal);
      const step = steps.next();
      if (step.done) return step.value;
      if (performance.now() - since < budgetMs) continue;
      await options.yield();
      since = performance.now();
    }
  } finally {
    steps.return(undefined as never);
  }
}

function checkCancelled(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new DOMException('Opening cancelled', 'AbortError');
}

/** The document's model, read at once. */
export function parseDocx(source: OfficePackage | Uint8Array, options: ReadOptions = {}): WordDocumentModel {
  const pkg = source instanceof OfficePackage ? source : new OfficePackage(source);
  return allSteps(readDocx(pkg, mainDocumentPart(pkg), options));
}
