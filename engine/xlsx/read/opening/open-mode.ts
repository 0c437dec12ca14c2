// Decides before a workbook is read whether there is memory to edit it, only to look at it, or neither.
import { Inflate } from 'fflate';
import { readZipDirectory, type ZipEntry } from '#core/zip/directory.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** What a device can spare for workbooks. */
export interface WorkbookBudget {
  /** In bytes; infinite where there is no limit. */
  readonly modelBytes: number;
  /** Bytes of memory for each byte of a workbook's XML, while it is edited. */
  readonly xmlScale: number;
  /** As `xmlScale` for workbooks that hold mostly values; each formula then counts on its own. */
  readonly valueXmlScale?: number;
  /** As `xmlScale` for workbooks that are only looked at. */
  readonly viewXmlScale?: number;
}

const megabyte = 2 ** 20;
const bytesPerFormula = 4096;

export class XlsxMemoryBudgetError extends UserFacingError {
  override name = 'XlsxMemoryBudgetError';
  readonly estimatedBytes: number;
  readonly budgetBytes: number;

  constructor(estimatedBytes: number, budgetBytes: number) {
    super(
      tr(
        "This workbook is too large to edit within this computer's memory budget (estimated working memory {estimate} MB; workbook budget {budget} MB). Open a smaller workbook or use a computer with more memory.",
        {
          estimate: Math.ceil(estimatedBytes / megabyte),
          budget: Math.floor(budgetBytes / megabyte),
        },
      ),
    );
    this.estimatedBytes = estimatedBytes;
    this.budgetBytes = budgetBytes;
  }
}

/** The parts whose content becomes cells and texts in memory. */
function openingParts(entries: readonly ZipEntry[]): ZipEntry[] {
  return entries.filter(({ name }) =>
    /(?:^|\/)(?:worksheets\/[^/]+|macrosheets\/[^/]+|sharedStrings)\.xml$/i.test(name),
  );
}

/** The memory that opening the workbook would take. Nothing is inflated. */
export function xlsxOpenMemoryEstimate(bytes: Uint8Array, xmlScale: number): number {
  const xml = openingParts(readZipDirectory(bytes)).reduce((sum, entry) => sum + entry.size, 0);
  return bytes.length + xml * xmlScale;
}

/** How the workbook may be opened; throws `XlsxMemoryBudgetError` when it can't be. */
export function xlsxOpenMode(bytes: Uint8Array, budget: WorkbookBudget): 'edit' | 'view' {
  const { modelBytes, xmlScale } = budget;
  if (!Number.isFinite(modelBytes)) return 'edit';
  const editing = xlsxOpenMemoryEstimate(bytes, xmlScale);
  if (editing <= modelBytes) return 'edit';
  const lower = (scale: number | undefined) =>
    scale !== undefined && scale >= 1 && scale < xmlScale
      ? xlsxOpenMemoryEstimate(bytes, scale)
      : Number.POSITIVE_INFINITY;
  const values = lower(budget.valueXmlScale);
  if (values <= modelBytes && values + countXlsxFormulas(bytes) * bytesPerFormula <= modelBytes)
    return 'edit';
  if (lower(budget.viewXmlScale) <= modelBytes) return 'view';
  throw new XlsxMemoryBudgetError(editing, modelBytes);
}

/** The number of formula elements in a workbook's sheets, counted without holding any of them whole. */
export function countXlsxFormulas(bytes: Uint8Array): number {
  return openingParts(readZipDirectory(bytes)).reduce((sum, entry) => sum + countFormulaElements(entry), 0);
}

const slice = 65_536;

/** The start tags of `f` elements, whatever their prefix, in one entry; no more is read than it declares. */
function countFormulaElements({ method, data, size }: ZipEntry): number {
  const counter = new TagCounter();
  if (method === 0) {
    counter.take(data.subarray(0, size));
    return counter.count;
  }
  let read = 0;
  const inflate = new Inflate(chunk => {
    counter.take(chunk.subarray(0, Math.max(size - read, 0)));
    read += chunk.length;
  });
  for (let at = 0; at < Math.max(data.length, 1) && read < size; at += slice) {
    inflate.push(data.subarray(at, at + slice), at + slice >= data.length);
  }
  return counter.count;
}

/** Counts tags named "f" in bytes that come piece by piece. The second byte of UTF-16 characters is passed over. */
class TagCounter {
  count = 0;
  /** -1 outside of a tag's name, else how many letters of the name were read since the last colon. */
  #length = -1;
  #first = 0;

  take(bytes: Uint8Array): void {
    for (const code of bytes) {
      if (code === 0) continue;
      if (this.#length < 0) {
        if (code === 60) this.#length = 0;
      } else if (code === 58) this.#length = 0;
      else if (code <= 32 || code === 62 || code === 47) {
        if (this.#length === 1 && this.#first === 102) this.count++;
        this.#length = -1;
      } else if (this.#length++ === 0) this.#first = code;
    }
  }
}
