// A Word document as it was read: what page layout, the editor, fields and the agent work on.
//
// Records never change once the read that made them is over. The next read of the same document hands back
// the very same record for everything that didn't have to be read again, so caches may be keyed by records;
// a view that shows something differently makes a copy with the changed fields. Lengths are in points, colors
// `#rrggbb`. A field that the document doesn't set is absent.
import type { OfficePackage } from '#core/package/office-package.ts';
import type { XmlNode } from '#core/xml/node.ts';
import type { Diagnostic } from '#types/scene.ts';
import type { BlockKeys } from './block-keys.ts';
import type { DrawingImage, DrawingTextBox } from './drawing.ts';
import type { Font } from './font.ts';
import type { NoteKind, NoteSeparators, WordComment, WordNote } from './notes.ts';
import type { WordParagraph } from './paragraph.ts';
import type { EquationOptions } from './run.ts';
import type { HeaderFooterSet, PageSettings, WordSection } from './section.ts';
import type { SourceRef } from './source-ref.ts';
import type { WordTable } from './table.ts';

export type WordBlock = WordParagraph | WordTable;

export interface WordDocumentModel {
  /** The main story in document order; tables nest their own blocks. */
  readonly blocks: readonly WordBlock[];
  /** Absent in the models that layout makes for a single story. */
  readonly sections?: readonly WordSection[];
  /** The page, headers and footers of a model without sections. */
  readonly page: PageSettings;
  readonly headers: HeaderFooterSet;
  readonly footers: HeaderFooterSet;
  readonly notes: readonly WordNote[];
  readonly noteSeparators?: { readonly [kind in NoteKind]?: NoteSeparators };
  readonly comments: readonly WordComment[];
  /** Every text box, picture and drawn shape of every story, in reading order. */
  readonly textBoxes: readonly DrawingTextBox[];
  readonly images: readonly DrawingImage[];
  readonly defaultFont: Font;
  readonly defaultTabStop: number;
  readonly decimalSymbol: string;
  readonly defaultLanguage?: string;
  readonly defaultBidiLanguage?: string;
  readonly compatibilityMode?: number;
  readonly noTabHangInd?: boolean;
  readonly doNotExpandShiftReturn?: boolean;
  readonly doNotUseHTMLParagraphAutoSpacing?: boolean;
  /** East Asian punctuation gives way at a line's end. */
  readonly compressesPunctuation?: boolean;
  readonly dontUseIndentAsNumberingTabStop?: boolean;
  readonly allowHyphenationAtTrackBottom?: boolean;
  readonly useWord2013TrackBottomHyphenation?: boolean;
  readonly alignBordersAndEdges?: boolean;
  readonly autoHyphenation?: boolean;
  readonly hyphenateCaps?: boolean;
  /** The widest room at a line's end that hyphenation leaves alone, and how many lines in a row may end so. */
  readonly hyphenationZone?: number;
  readonly equations?: EquationOptions;
  readonly consecutiveHyphenLimit?: number;
  /** Whether hyphenation may break at this offset of a paragraph. */
  readonly hyphenateWord?: (source: SourceRef, offset: number) => boolean;
  readonly differentOddEvenPages?: boolean;
  readonly mirrorMargins?: boolean;
  /** `#RRGGBB`; absent where no background is shown. */
  readonly pageColor?: string;
  /** What the reader had to repair or leave out, in the order it was met. */
  readonly diagnostics: readonly Diagnostic[];
  /** The package that was read. */
  readonly package: OfficePackage;
  /** The name of the main part. */
  readonly part: string;
  readonly blockKeys: BlockKeys;
  readonly emptyParagraphFonts: EmptyParagraphFontReader;
}

/** The fonts that an empty paragraph with these properties (`pPr`) shows and is typed in. */
export type EmptyParagraphFontReader = (properties: XmlNode | undefined) => EmptyParagraphFonts;

export interface EmptyParagraphFonts {
  /** What typed text takes from the paragraph's style. */
  readonly run: Font;
  readonly mark: Font;
  readonly hidden?: boolean;
  readonly caps?: boolean;
  readonly smallCaps?: boolean;
}
