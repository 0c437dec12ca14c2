// Opens Word documents on the thread that shows them: in slices that leave it free, until done or cancelled.
import { inSlices } from '#core/bytes/slices.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import type { XmlReadOptions } from '#core/package/part-trees.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { tr } from '#types/tr.ts';
import { mainDocumentPart } from './parts/main-part.ts';
import { type ReadOptions, readDocx } from './read-docx.ts';
import { allSteps } from './reader-state.ts';

export interface OpenDocumentOptions extends Omit<XmlReadOptions, 'lexical'>, ReadOptions {
  /** Told as each stage starts: "Reading document structure", then "Parsing document". */
  readonly stage?: (name: string) => void;
  /** Gives the event loop its turn; the read goes on once it is done. */
  readonly yield: () => Promise<void>;
  /** Takes the main part's lossless tree, which the editor needs and which comes with the same reading of its text. */
  readonly mainLexical?: (tree: LosslessNode) => void;
}

/**
 * The document's model. Only the main part has to be whole: of others that are damaged, what can be read is taken
 * (`damagedParts` of the package). Fails with an `AbortError` at most one step after `signal` was raised.
 */
export async function parseDocxAsync(
  source: OfficePackage | Uint8Array,
  options: OpenDocumentOptions,
): Promise<WordDocumentModel> {
  const { signal, stage } = options;
  checkCancelled(signal);
  const { pkg, part } = openedPackage(source);
  stage?.(tr('Reading document structure'));
  await options.yield();
  const { mainLexical: lexical } = options;
  await pkg.xmlAsync(part, { ...sliced(options), ...(lexical && { lexical }) });
  const beside = textParts(pkg, part);
  const isSmall = (name: string) => pkg.partLength(name)! <= smallBytes;
  for (const name of beside.filter(each => !isSmall(each))) {
    // Each part is read in slices of its own, which begin after a turn.
    await options.yield();
    await pkg.xmlAsync(name, sliced(options));
  }
  await options.yield();
  // Merged letters bring a thousand headers: the turns between them would take longer than all else.
  const small = beside.filter(isSmall);
  await inSlices(() => {
    const name = small.pop();
    if (name !== undefined) pkg.xml(name);
    return small.length > 0;
  }, sliced(options));
  await options.yield();
  stage?.(tr('Parsing document'));
  const steps = readDocx(pkg, part, options);
  let model: WordDocumentModel | undefined;
  try {
    await inSlices(() => {
      const { done, value } = steps.next();
      if (done) model = value;
      return !done;
    }, sliced(options));
  } finally {
    steps.return(undefined as never);
  }
  return model!;
}

/** Parts up to this size are read in a slice together with others. */
const smallBytes = 32 * 1024;

const TEXT_PARTS =
  /\/(?:styles|numbering|settings|theme|fontTable|header|footer|footnotes|endnotes|comments|commentsExtended)$/;

/** The parts that the reader takes besides the main one; parsed beforehand, they hold up none of its steps. */
function textParts(pkg: OfficePackage, part: string): string[] {
  const related = pkg.relationships(part).filter(each => !each.external && TEXT_PARTS.test(each.type));
  return [...new Set(related.map(each => each.target))].filter(name => pkg.has(name));
}

function sliced({ signal, budgetMs, yield: pause }: OpenDocumentOptions): XmlReadOptions {
  return { ...(signal && { signal }), ...(budgetMs !== undefined && { budgetMs }), yield: pause };
}

function checkCancelled(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new DOMException('Opening cancelled', 'AbortError');
}

/** As `parseDocxAsync`, at once. */
export function parseDocx(source: OfficePackage | Uint8Array, options: ReadOptions = {}): WordDocumentModel {
  const { pkg, part } = openedPackage(source);
  return allSteps(readDocx(pkg, part, options));
}

function openedPackage(source: OfficePackage | Uint8Array) {
  const pkg = source instanceof OfficePackage ? source : new OfficePackage(source);
  pkg.readAroundDamage(() => true);
  const main = mainDocumentPart(pkg);
  pkg.readAroundDamage(part => part !== main);
  return { pkg, part: pkg.partName(main) };
}
