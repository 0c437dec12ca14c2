// The stored paragraphs that an edited text is put together from: what each piece of them is, and how it looks.
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import type { RunLook } from '#pptx/edit/text/runs/run-values.ts';
import { isLineOfItsOwn } from '#text/reading/lines.ts';
import { type StoredPiece, storedPieces } from './stored-text.ts';

/** A paragraph of the file beside what the reader makes of it. */
export class StoredParagraph {
  readonly node: LosslessNode;
  readonly line: SlideTextLine;
  readonly pieces: readonly StoredPiece[];
  readonly looks: ReadonlyMap<StoredPiece, SlideTextRun>;

  constructor(node: LosslessNode, line: SlideTextLine) {
    this.node = node;
    this.line = line;
    this.pieces = storedPieces(node);
    let run = -1;
    let before = '';
    this.looks = new Map(
      this.pieces.map(piece => {
        const isText = piece.kind === 'run' || piece.kind === 'field' || localName(piece.node) === 'm';
        if (piece.kind === 'break' ? isLineOfItsOwn(before) : isText) run++;
        before = piece.text || before;
        return [piece, line.runs[Math.max(run, 0)] ?? { ...line, text: '' }];
      }),
    );
  }

  get mark(): LosslessNode | undefined {
    return first(this.node, 'endParaRPr');
  }
}

/** Run properties to build on, with the look that they give where they stand. */
export interface Template {
  readonly properties: LosslessNode | undefined;
  readonly look: RunLook;
  /** The outline level of that place. */
  readonly level: number;
}

export interface Character {
  readonly paragraph: StoredParagraph;
  readonly piece: StoredPiece;
}

export function templateOf({ paragraph, piece }: Character): Template {
  const { level } = paragraph.line;
  return { properties: first(piece.node, 'rPr'), look: paragraph.looks.get(piece)!, level };
}

export const markOf = (paragraph: StoredParagraph | undefined): Template => ({
  properties: paragraph?.mark,
  look: paragraph?.line ?? {},
  level: paragraph?.line.level ?? 0,
});

/** In characters. */
export function lengthOf(line: SlideTextLine): number {
  return line.runs.reduce((sum, run) => sum + run.text.length, 0);
}
