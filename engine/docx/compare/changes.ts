// What a comparison of two stories finds, for whoever writes it into the original.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { LookName } from './looks.ts';
import type { TextView } from './paragraphs/compared-paragraph.ts';
import type { FormatRange } from './paragraphs/formats.ts';
import type { TextEdit } from './paragraphs/text-edits.ts';

/** What becomes of a block's end: the one before the last of a container may go, but never the last one. */
export type EndChange = 'inserted' | 'deleted' | 'kept';

export type BlockChange =
  | {
      readonly kind: 'insert';
      /** A copy of the revised document's block, ready to stand before a block of the original, or last. */
      readonly block: LosslessNode;
      readonly before: LosslessNode | undefined;
      readonly end: EndChange;
      /** It stood elsewhere before. */
      readonly isMoved: boolean;
    }
  | {
      readonly kind: 'delete';
      readonly block: LosslessNode;
      readonly end: EndChange;
      readonly isMoved: boolean;
      /** The record of a row or cell by which a reviewer of the copy deleted it. */
      readonly by?: LosslessNode;
    }
  | ParagraphChange
  | {
      /** Of the table, row or cell that is changed inside. */
      readonly kind: 'look';
      readonly name: LookName;
      /** A copy of the revised document's properties. */
      readonly revised: LosslessNode;
    }
  | {
      readonly kind: 'inside';
      readonly path: readonly LosslessNode[];
      readonly changes: readonly BlockChange[];
    };

export interface ParagraphChange {
  readonly kind: 'paragraph';
  readonly block: LosslessNode;
  /** A copy of the revised paragraph. */
  readonly revised: LosslessNode;
  readonly edits: readonly TextEdit[];
  readonly fonts: readonly FormatRange[];
  /** It is set in another way. */
  readonly isSetAnew: boolean;
  readonly end: EndChange;
  /** How the original's own changes are looked at: `edits` count the characters of that text. */
  readonly view: TextView;
  /** Changes that count in a text as it was before the others. */
  readonly accepted?: ReadonlySet<string>;
}

/** Two marks that name the same note. */
export interface NotePair {
  readonly kind: 'footnote' | 'endnote';
  readonly original: string;
  readonly revised: string;
}
