// An array without room in the file: older programs find #VALUE! there, newer ones what stands in the way.
import { type SpillCause, spillCause } from '#xlsx/calculation/arrays/spill-cause.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { addRichValue } from '#xlsx/package/rich-values-part.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { spillErrorType } from '#xlsx/read/cells/spill-errors.ts';

/** Of the causes, only the one that a file shows is known by its number. */
const filledCells = 1;

export class SpillErrors {
  readonly #parts: WorkbookParts;
  readonly #book: Workbook;
  /** Equal values are stored once. */
  readonly #known = new Map<string, number>();

  constructor(parts: WorkbookParts, book: Workbook) {
    this.#parts = parts;
    this.#book = book;
  }

  /** The cell with the number of its richer value; cells with anything but this error stay as they are. */
  marked(sheet: Sheet, cell: Cell): Cell {
    if (cell.value !== '#SPILL!' || cell.valueType !== 'e' || cell.valueMetadata !== undefined) return cell;
    const { row, column } = lastObstruction(spillCause(this.#book, sheet, cell)) ?? cell;
    const content = {
      colOffset: column - cell.column,
      errorType: spillErrorType,
      rwOffset: row - cell.row,
      subType: row === cell.row && column === cell.column ? 0 : filledCells,
    };
    const key = Object.values(content).join();
    let valueMetadata = this.#known.get(key);
    if (valueMetadata === undefined) {
      valueMetadata = addRichValue(this.#parts, this.#book.part, '_error', content);
      this.#known.set(key, valueMetadata);
    }
    return { ...cell, valueMetadata };
  }
}

const lastObstruction = (cause: SpillCause | undefined) =>
  cause?.cause === 'notBlank' ? cause.obstructions.at(-1) : undefined;
