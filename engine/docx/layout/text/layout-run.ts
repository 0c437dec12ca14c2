// A run as lines take it, with what it draws by itself.
import type { WordTextRun } from '#docx/model/run.ts';
import type { TextRun } from '#lines/text-line.ts';
import type { MathCaret } from '#math/layout/math-box.ts';
import type { Primitive, SceneFont } from '#types/scene.ts';

export interface LayoutRun extends TextRun {
  readonly of: WordTextRun;
  /** Where its text begins in the paragraph; absent on list labels, in which no caret stands. */
  readonly offset?: number;
  /** The characters that it counts for where it shows another text than the document holds. */
  readonly counts?: number;
  /** What it draws beside its text, or in its place. */
  readonly marks?: readonly RunMark[];
  /** Of an equation, or of its part on one line. */
  readonly equation?: EquationPart;
}

export interface EquationPart {
  /** Where the equation stands in the paragraph's text, as one character. */
  readonly offset: number;
  /** From the part's left end and the baseline. */
  readonly carets: readonly MathCaret[];
}

/** Something that a run draws by itself; places count from its left end and the baseline. */
export type RunMark =
  | {
      readonly kind: 'text';
      readonly x: number;
      readonly y: number;
      readonly text: string;
      readonly font: SceneFont;
    }
  | { readonly kind: 'checkbox'; readonly size: number; readonly checked: boolean; readonly color: string }
  | { readonly kind: 'drawing'; readonly primitives: readonly Primitive[] };
