// Keeps the caret and the selection at their text while text around them is replaced.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { NodePosition, NodeSelection, OrderedSelection } from '#docx/edit/document/positions.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';

type AfterReplacing = (now: readonly LosslessNode[]) => void;

export class KeptSelection {
  #ends: readonly NodePosition[];

  constructor({ document, selection: { anchor, focus }, current }: WordEdit) {
    this.#ends = [anchor, focus].map(({ paragraph, offset }) => ({
      paragraph: current(document.paragraph(paragraph)!.node),
      offset,
    }));
  }

  get selection(): NodeSelection {
    const [anchor, focus] = this.#ends;
    return { anchor: anchor!, focus: focus! };
  }

  /** Text is about to be replaced; call the answer with the paragraphs that have come in place of the given ones. */
  replacing({ start, end }: OrderedSelection, paragraphs: readonly LosslessNode[]): AfterReplacing {
    const moves = this.#ends.map(position => {
      const at = paragraphs.indexOf(position.paragraph);
      if (at < 0) return () => position;
      const isLast = at === paragraphs.length - 1;
      if (isLast && position.offset >= end.offset && !(at === 0 && position.offset <= start.offset))
        return behind(position);
      const offset = at === 0 ? Math.min(position.offset, start.offset) : start.offset;
      return (now: readonly LosslessNode[]) => ({ paragraph: now[0]!, offset });
    });
    return now => {
      this.#ends = moves.map(move => move(now));
    };
  }
}

/** What stands behind a replaced text stays as long as it is. */
function behind({ paragraph, offset }: NodePosition): (now: readonly LosslessNode[]) => NodePosition {
  const rest = paragraphText(paragraph).length - offset;
  return now => {
    const last = now.at(-1)!;
    return { paragraph: last, offset: Math.max(0, paragraphText(last).length - rest) };
  };
}
