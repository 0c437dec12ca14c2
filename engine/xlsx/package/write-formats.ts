// Writes the cell formats that edits made into the stylesheet: each is its stored format with the changed parts as new
// entries; what the stylesheet held stays as it was.
import type { Formats } from '#xlsx/model/formats.ts';
import type { CellStyleLink, StylePatch } from '#xlsx/model/style.ts';
import { writeCheckbox } from './cell-controls.ts';
import { type FormatUsage, FreePlaces } from './free-places.ts';
import { StyleLists } from './style-lists.ts';
import { stylesPart } from './styles-part.ts';
import { Stylesheet } from './stylesheet.ts';
import type { WorkbookParts } from './workbook-parts.ts';

/** Gives the places of formats in the file: stored ones keep theirs, new ones are added when first asked for. */
export class FormatWriter {
  readonly #parts: WorkbookParts;
  readonly #workbookPart: string;
  readonly #formats: Formats;
  readonly #usage: () => FormatUsage | undefined;
  readonly #indexes = new Map<number, number>();
  #stylesheet: Stylesheet | undefined;

  /** `usage` is asked once something new is written; without it, nothing that the stylesheet held gives way. */
  constructor(
    parts: WorkbookParts,
    workbookPart: string,
    formats: Formats,
    usage: () => FormatUsage | undefined = () => undefined,
  ) {
    this.#parts = parts;
    this.#workbookPart = workbookPart;
    this.#formats = formats;
    this.#usage = usage;
  }

  /** Has a format keep the place that an earlier save gave it, if that can be. */
  keep(format: number, index: number): boolean {
    const known = format < this.#formats.storedCount ? format : this.#indexes.get(format);
    if (known !== undefined) return known === index;
    const made = this.#formats.madeFrom(format);
    if (!made) return index === 0;
    const isKept = this.#sheet().addAt(made.base, made.patch, index);
    if (isKept) this.#indexes.set(format, index);
    return isKept;
  }

  /** Takes away what is unused at the ends of the lists, where the stylesheet was written at all. */
  finish(): void {
    this.#stylesheet?.cut();
  }

  index(format: number): number {
    if (format < this.#formats.storedCount) return format;
    let index = this.#indexes.get(format);
    if (index === undefined) {
      const made = this.#formats.madeFrom(format);
      // A file may name a format that it doesn't have: such cells look like the first one.
      index = made ? this.#sheet().add(made.base, made.patch) : 0;
      this.#indexes.set(format, index);
    }
    return index;
  }

  /** Adds the cell style that a patch follows, made of what the patch says. */
  define(patch: StylePatch): void {
    this.#sheet().format(0, patch);
  }

  /** The cell style takes the look of a format, with all stored formats that follow it. */
  redefine(xfId: number, format: number): void {
    const made = this.#formats.madeFrom(format);
    this.#sheet().redefine(xfId, made ? this.#sheet().format(made.base, made.patch) : format);
  }

  /** The cell style looks as the patch says beside what it was, and includes these parts, with all that follow it. */
  changeStyle(xfId: number, patch: StylePatch, includes: CellStyleLink['defines']): void {
    this.#sheet().changeStyle(xfId, patch, includes);
  }

  renameStyle(xfId: number, name: string): void {
    this.#sheet().renameStyle(xfId, name);
  }

  /** Its cells follow the first style from then on, and look as they do. */
  removeStyle(xfId: number): void {
    this.#sheet().removeStyle(xfId);
  }

  #sheet(): Stylesheet {
    if (!this.#stylesheet) {
      const root = this.#parts.root(stylesPart(this.#parts, this.#workbookPart));
      const usage = this.#usage();
      this.#stylesheet = new Stylesheet(
        new StyleLists(root, usage && new FreePlaces(root, usage)),
        (xf, on) => writeCheckbox(this.#parts, this.#workbookPart, xf, on),
      );
    }
    return this.#stylesheet;
  }
}
