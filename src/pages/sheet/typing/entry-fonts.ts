// The fonts of an entry while it is typed: of its parts, and of what comes at the caret next.
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { keptRuns, restyledRuns, turnedFont } from '#xlsx/edit/cells/looks/rich-text.ts';
import type { TextRun } from '#xlsx/model/cell.ts';
import type { CellFont, StylePatch } from '#xlsx/model/style.ts';
import type { FormulaField } from './formula-field.ts';

type FontPatch = NonNullable<StylePatch['font']>;
type Look = Pick<SheetState, 'style' | 'theme'>;

export class EntryFonts {
  /** Nothing where all of the text has the cell's font. */
  runs: readonly TextRun[] | undefined;
  #next: { readonly at: number; readonly font: FontPatch } | undefined;

  /** Changes what is selected in the field, or what is typed there next. Looks that are on already are taken away. */
  change({ text, area }: FormulaField, look: Look, patch: FontPatch): void {
    const { selectionStart: from, selectionEnd: to } = area;
    const runs = this.runs ?? [{ text }];
    const { font } = look.style;
    if (from < to) {
      this.#restyle(text, [from, to], turnedFont(runs, from, font, patch), look);
      return;
    }
    const chosen = this.#next?.at === from ? this.#next.font : undefined;
    const turned = chosen
      ? turnedFont([], 0, { ...font, ...chosen } as CellFont, patch)
      : turnedFont(runs, Math.max(from - 1, 0), font, patch);
    this.#next = { at: from, font: { ...chosen, ...turned } };
  }

  /** The text was changed: letters go on as those before them, unless another font was chosen there. */
  follow({ text, caret }: FormulaField, look: Look | undefined): void {
    this.runs &&= keptRuns(this.runs, text);
    const next = this.#next;
    if (!next || caret === next.at) return;
    this.#next = undefined;
    if (caret > next.at && look) this.#restyle(text, [next.at, caret], next.font, look);
  }

  /** Whoever goes elsewhere chooses anew. */
  caretMoved(caret: number): void {
    if (this.#next?.at !== caret) this.#next = undefined;
  }

  clear(): void {
    this.runs = undefined;
    this.#next = undefined;
  }

  #restyle(text: string, range: readonly [number, number], font: FontPatch, { style, theme }: Look): void {
    const { family } = style.font;
    const fonts = { colors: theme, majorFont: family, minorFont: family };
    this.runs = restyledRuns(this.runs ?? [{ text }], range, style.font, font, fonts);
  }
}
