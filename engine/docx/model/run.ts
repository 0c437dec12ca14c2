// One run of a paragraph: a stretch of text in one look, or one character that stands for an object.
import type { XmlNode } from '#core/xml/node.ts';
import type { ShowChange, UsualMath } from '#math/model/read-math.ts';
import type { DrawingImage } from './drawing.ts';
import type { Font } from './font.ts';
import type { SourceRef } from './source-ref.ts';

/** The one character that an inline object, an equation, a note's mark or a page break counts as. */
export const OBJECT_CHARACTER = '\uFFFC';

export interface WordTextRun {
  /** The characters: `\n` is a line break, `\t` a tab, U+FFFC an object. Its length is what offsets count. */
  readonly text: string;
  /** What is drawn in place of the text: the number of a note's mark, for one. */
  readonly display?: string;
  /** The run's U+FFFC ends the page or the column. */
  readonly break?: 'page' | 'column';
  readonly font: Font;
  readonly source: SourceRef;
  /** A fixed width in points, taken instead of the text's own. */
  readonly advance?: number;
  /** The picture, shape or object that the run's U+FFFC stands for. */
  readonly inlineImage?: DrawingImage;
  /** The list label, with a tab behind it where the level asks for one; offsets skip it. */
  readonly numberingMarker?: boolean;
  /** A run that belongs to the label's tab; offsets skip it. */
  readonly numberingMarkerTab?: boolean;
  /** Proofing languages as BCP 47 tags; the document's defaults hold where absent. */
  readonly language?: string;
  readonly bidiLanguage?: string;
  /** Neither checked nor divided at the end of a line. */
  readonly noProof?: boolean;
  /** Points by which the text is raised; negative lowers it. */
  readonly position?: number;
  /** Points by which layout moves the glyphs down. */
  readonly baselineShift?: number;
  readonly border?: TextBorder;
  /** The highlight's color name, such as `yellow`. */
  readonly highlight?: string;
  /** What the run's shading paints, as `#rrggbb`. */
  readonly shading?: string;
  readonly shadingPattern?: ShadingPattern;
  readonly hidden?: boolean;
  readonly caps?: boolean;
  readonly smallCaps?: boolean;
  /** The id of the character style. */
  readonly characterStyle?: string;
  readonly revision?: RevisionMark;
  /** What the view leaves out right before or behind the run. */
  readonly goneBefore?: readonly LeftOut[];
  readonly goneBehind?: readonly LeftOut[];
  /** Somebody changed how the run looks; `font` is what it was before. */
  readonly formatChange?: LookChange & { readonly font: Font };
  /** Ids of the comments whose ranges cover the run. */
  readonly comments?: readonly string[];
  readonly ruby?: RubyGuide;
  readonly math?: WordMath;
  /** Two lines or a symbol drawn over one another in the place of one character. */
  readonly combined?: CombinedCharacters;
  readonly enclosed?: EnclosedCharacters;
  /** The same number on all runs of one field's result. */
  readonly fieldId?: number;
  /** The field's instruction, on the result's run that carries it. */
  readonly fieldCode?: string;
  readonly fieldCodeNested?: readonly FieldCodePiece[];
  /** Where the field stands in the result of others: the outermost of them, with its instruction on its first run. */
  readonly outerField?: {
    readonly id: number;
    readonly code?: string;
    readonly nested?: readonly FieldCodePiece[];
  };
  /** `CODE` for a formula or a choice that asks for such a number, `PAGEREF` for the page of `pageFieldTarget`. */
  readonly pageField?: 'PAGE' | 'NUMPAGES' | 'SECTIONPAGES' | 'PAGEREF' | 'CODE';
  readonly pageFieldTarget?: string;
  readonly pageFieldId?: number;
  /** Whether the run takes the computed number; the field's other runs then show nothing. */
  readonly pageFieldPrimary?: boolean;
  readonly pageFieldFormat?: string;
  readonly pageFieldCode?: readonly FieldCodePiece[];
  readonly styleReference?: StyleReference;
  readonly missingReferenceId?: number;
  readonly missingReferencePrimary?: boolean;
  readonly missingReferenceResult?: string;
  /** The run is the mark of a footnote or endnote: one U+FFFC that shows `display`; its address names the note. */
  readonly noteReference?: boolean;
  readonly positionalTab?: PositionalTab;
  /** Its trailing spaces count where lines are aligned. */
  readonly significantWhitespace?: boolean;
  /** Where a click leads: another document or page, or a bookmark of this one. */
  readonly hyperlink?: { readonly uri?: string; readonly anchor?: string; readonly tooltip?: string };
  readonly formCheckbox?: { readonly size?: number | 'auto'; readonly checked: boolean };
}

/** Changed text that a view doesn't show; empty where only a paragraph's end went. */
export interface LeftOut {
  readonly change: RevisionMark;
  readonly text: string;
  readonly offset?: number;
  /** What it was, where it had no letters. */
  readonly object?: string;
  /** The address of a note's mark. */
  readonly note?: string;
}

/** A tracked change that a run, row, paragraph mark or block lies in. */
export interface RevisionMark {
  readonly type: 'insertion' | 'deletion' | 'moveFrom' | 'moveTo';
  readonly id: string;
  readonly author: string;
  readonly date?: string;
}

/** Who changed how something looks, and who changed it once more after that. */
export interface LookChange {
  readonly author: string;
  readonly date?: string;
  readonly later?: readonly { readonly author: string; readonly date?: string }[];
}

export interface TextBorder {
  readonly style: string;
  readonly color: string;
  readonly width: number;
  readonly space: number;
}

/** A hatch, for surfaces that can draw one; others paint the plain shading color. */
export interface ShadingPattern {
  readonly preset: string;
  readonly foreground: string;
  readonly background: string;
}

/** The small text above a run's own. */
export interface RubyGuide {
  readonly text: string;
  readonly font: Font;
  readonly runs: readonly { readonly text: string; readonly font: Font }[];
  /** Points above the base text's baseline. */
  readonly raise: number;
  readonly align: 'center' | 'distributeLetter' | 'distributeSpace' | 'left' | 'right' | 'rightVertical';
}

/**
 * An equation. `node` is its stored markup, which the equation reader turns into a tree; it is read-only and
 * the same object as long as the equation doesn't change.
 */
export interface WordMath {
  readonly node: XmlNode;
  /** Stands on lines of its own. */
  readonly display: boolean;
  /** Where it stands on them; in the middle, unless it says otherwise. */
  readonly align?: 'left' | 'right';
  /** The font of its text where the markup names none. */
  readonly font: Font;
  /** A field draws it: nobody writes in it. */
  readonly isFixed?: true;
  /** How a review view shows the changes in it; without one they are carried out. */
  readonly show?: ShowChange;
  /** How that is drawn of which it says nothing. */
  readonly usual?: UsualMath;
}

/** What a document has of its equations in common, where that isn't the usual. */
export interface EquationOptions extends Partial<UsualMath> {
  /** Of those on lines of their own. */
  readonly align?: 'left' | 'right';
}

export interface CombinedCharacters {
  readonly top: string;
  readonly bottom: string;
  readonly text: string;
  readonly topFont: Font;
  readonly bottomFont: Font;
}

export interface EnclosedCharacters {
  readonly symbol: string;
  readonly text: string;
  readonly symbolFont: Font;
  readonly textFont: Font;
  readonly shift: number;
}

/** A piece of an instruction that holds other fields. */
export type FieldCodePiece = string | InnerField;

/** A field within the instruction of another one. */
export interface InnerField {
  readonly code: readonly FieldCodePiece[];
  readonly result: string;
}

/** What a STYLEREF field looks for. */
export interface StyleReference {
  readonly styleIds: readonly string[];
  /** The style is a character style: the field shows a stretch of runs, not a paragraph. */
  readonly character: boolean;
  /** Shows the paragraph's list number: its level's own, or with the levels above. */
  readonly number?: 'own' | 'full';
  /** The number without the label's words and trailing marks. */
  readonly numberOnly?: boolean;
  readonly textCase?: 'upper' | 'lower';
  /** Shown where no paragraph has the style; the saved result stays when absent. */
  readonly missingResult?: string;
  readonly fromBottom?: boolean;
  readonly notAfter?: boolean;
}

export interface PositionalTab {
  readonly alignment: 'left' | 'center' | 'right';
  readonly relativeTo: 'margin' | 'indent';
  readonly leader?: string;
}
