// Whether a workbook fits in memory, told from the sizes in its directory before a single row is read.
import { readZipDirectory } from '#core/zip/directory.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

const MiB = 1 << 20;

export interface WorkbookMemory {
  /** What opening a workbook may use; not finite where nothing limits it. */
  readonly budgetMb: number;
  /** Bytes of model for each byte of sheet XML. */
  readonly xmlScale: number;
  readonly residentCellsMb: number;
}

let memory = (): WorkbookMemory => ({
  budgetMb: Number.POSITIVE_INFINITY,
  xmlScale: 12,
  residentCellsMb: 1024,
});

/** Follows the device's budgets. */
export function followWorkbookMemory(now: () => WorkbookMemory): void {
  memory = now;
}

export interface OpenEstimate {
  readonly sheetXmlBytes: number;
  /** With every row held. */
  readonly estimatedBytes: number;
  /** With only `residentBytes` of cells held; missing where that doesn't help. */
  readonly bounded?: number;
}

export function xlsxOpenMemoryEstimate(
  bytes: Uint8Array,
  { xmlScale, residentBytes }: { readonly xmlScale: number; readonly residentBytes: number },
): OpenEstimate {
  let sheetXmlBytes = 0;
  let otherBytes = 0;
  for (const { name, size } of readZipDirectory(bytes)) {
    if (/^xl\/worksheets\/[^/]+\.xml$/i.test(name)) sheetXmlBytes += size;
    else if (/\.(xml|rels)$/i.test(name)) otherBytes += size;
  }
  const around = bytes.length * 2 + otherBytes * 3;
  const cells = sheetXmlBytes * xmlScale;
  return {
    sheetXmlBytes,
    estimatedBytes: around + cells,
    ...(cells > residentBytes ? { bounded: around + sheetXmlBytes + residentBytes } : {}),
  };
}

/** False: it fits whole. True: only with its rows read a stage at a time. Fails when it fits neither way. */
export function checkWorkbookOpenMemory(bytes: Uint8Array, name: string): boolean {
  const { budgetMb, xmlScale, residentCellsMb } = memory();
  if (!Number.isFinite(budgetMb)) return false;
  let estimate: OpenEstimate;
  try {
    estimate = xlsxOpenMemoryEstimate(bytes, { xmlScale, residentBytes: residentCellsMb * MiB });
  } catch {
    return false;
  }
  const fits = (size: number) => Math.ceil(size / MiB) <= budgetMb;
  if (fits(estimate.estimatedBytes)) return false;
  const facts = { name, ...estimate, budgetMb: Math.floor(budgetMb), residentCellsMb };
  if (estimate.bounded !== undefined && fits(estimate.bounded)) {
    console.warn('[open] workbook opens with bounded rows', facts);
    return true;
  }
  console.warn('[open] workbook memory refusal', JSON.stringify(facts));
  throw new UserFacingError(
    tr(
      '{name} is too large to open with the memory available on this PC. Close other documents and applications and try again, or use a smaller workbook or a PC with more memory.',
      { name },
    ),
  );
}
